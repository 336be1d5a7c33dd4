/** What each sample's file names begin with; a session finds its sample again by this. */
const SAMPLE_NAMES = ['Sample_Top_Copper', 'Enclosure_Carrier', 'Sample_Schematic'] as const;

export type SampleName = (typeof SAMPLE_NAMES)[number];

export const sampleNamed = (fileName: string): SampleName | undefined =>
  SAMPLE_NAMES.find((name) => fileName.toLowerCase().includes(name.toLowerCase()));
