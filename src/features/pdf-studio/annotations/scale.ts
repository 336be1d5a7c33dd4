/*
 * Pairs a document's calibration with the unit system in force at the moment of the call.
 */
import { unitSystem } from '#ui/unit-system';
import { currentDocument } from '../document/state';
import type { MeasureScale } from './labels';

export const measureScale = ({ calPtsPerInch }: { calPtsPerInch: number } = currentDocument()): MeasureScale => ({
  pointsPerInch: calPtsPerInch,
  english: unitSystem() === 'english',
});
