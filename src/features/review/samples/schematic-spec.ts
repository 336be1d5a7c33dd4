/** What sets the two revisions of the sample schematic apart. Positions are points from the bottom left corner. */
export function getSchematicSpec(isRevB = false) {
  const bulkCapacitor = { id: 'C1', value: '100µF', x: 380, y: 325 };
  const filterCapacitor = { id: 'C2', value: '10µF', x: 445, y: 325, role: 'filter cap' };
  return {
    revision: isRevB ? 'Rev B' : 'Rev A',
    pages: 2,
    fuseLabel: isRevB ? 'FUSE 16A' : 'FUSE 10A',
    resistor: { id: 'R1', value: '10kΩ', x: isRevB ? 330 : 280, y: 320, relocated: isRevB },
    capacitors: isRevB ? [bulkCapacitor, filterCapacitor] : [bulkCapacitor],
    groundRail: { label: 'GND rail', y: 220, x1: 80, x2: 650 },
    testPointLabel: isRevB ? 'TP1: +24V_FILT' : 'TP1: +24V_RAW',
  };
}
