/*
 * Copies the stored object snap default into QV_MEASURE and announces the change.
 */
import { compareChanged } from '#features/compare';
import { QV_MEASURE } from '#features/markup';
import { stored } from './stored-settings';

export function applyObjectSnapDefault(): void {
  QV_MEASURE.osnapEnabled = stored.objectSnap.get();
  compareChanged.emit();
}
