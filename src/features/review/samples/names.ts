/** What each sample's file names begin with; a session finds its sample again by this. */
export const SAMPLE_NAMES = {
  schematic: 'Sample_Schematic',
  board: 'Sample_Top_Copper',
  enclosure: 'Enclosure_Carrier',
};

export const isSampleName = (name: string): boolean =>
  Object.values(SAMPLE_NAMES).some((stem) => name.toLowerCase().includes(stem.toLowerCase()));
