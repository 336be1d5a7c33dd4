export const SANS_FONT = 'system-ui, "Segoe UI", Helvetica, Arial, sans-serif';
export const MONO_FONT = 'ui-monospace, Consolas, "DejaVu Sans Mono", monospace';
