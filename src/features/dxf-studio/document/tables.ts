/**
 * Fixed choices for line styles, lineweights and viewing angles, held as plain data without state.
 * The view table is also the source of its own key type and of the guard that narrows a string to
 * that type, so an entry added there extends both at once.
 */
export const LINETYPES = ['CONTINUOUS', 'DASHED', 'HIDDEN', 'CENTER', 'PHANTOM', 'DOT'] as const;

/** Values are hundredths of a millimetre. */
export const LINEWEIGHTS: readonly { value: number; label: string }[] = [
  { value: -3, label: 'Default' },
  { value: 9, label: '0.09 mm' },
  { value: 13, label: '0.13 mm' },
  { value: 18, label: '0.18 mm' },
  { value: 25, label: '0.25 mm' },
  { value: 35, label: '0.35 mm' },
  { value: 50, label: '0.50 mm' },
  { value: 70, label: '0.70 mm' },
  { value: 100, label: '1.00 mm' },
];

/** The tilt at which all three axes are shortened alike. */
const ISOMETRIC_PITCH = 54.7356;

/**
 * Angles are in degrees. The four isometric views share one pitch and differ only in yaw, by
 * quarter turns: -45, 45, 135 and -135.
 */
export const VIEW_PRESETS = {
  top: { yaw: 0, pitch: 0, roll: 0, label: 'Top (2D Plan XY)' },
  bottom: { yaw: 180, pitch: 180, roll: 0, label: 'Bottom (-XY)' },
  front: { yaw: 0, pitch: 90, roll: 0, label: 'Front (XZ Elevation)' },
  back: { yaw: 180, pitch: 90, roll: 0, label: 'Back (-XZ Elevation)' },
  left: { yaw: -90, pitch: 90, roll: 0, label: 'Left (YZ Side)' },
  right: { yaw: 90, pitch: 90, roll: 0, label: 'Right (-YZ Side)' },
  sw_iso: { yaw: -45, pitch: ISOMETRIC_PITCH, roll: 0, label: 'SW Isometric (3D)' },
  se_iso: { yaw: 45, pitch: ISOMETRIC_PITCH, roll: 0, label: 'SE Isometric (3D)' },
  ne_iso: { yaw: 135, pitch: ISOMETRIC_PITCH, roll: 0, label: 'NE Isometric (3D)' },
  nw_iso: { yaw: -135, pitch: ISOMETRIC_PITCH, roll: 0, label: 'NW Isometric (3D)' },
  dimetric: { yaw: -30, pitch: 60, roll: 0, label: 'Dimetric (3D)' },
  trimetric: { yaw: -25, pitch: 50, roll: 8, label: 'Trimetric (3D)' },
};

export type ViewPresetKey = keyof typeof VIEW_PRESETS;

/**
 * Looks at own keys only, so an inherited name such as `toString` is refused, which a test with
 * `in` would let through.
 */
export const isViewPresetKey = (key: string): key is ViewPresetKey => Object.hasOwn(VIEW_PRESETS, key);
