import { clearDiffCache } from './compare/compare';
import { clearConversionCache } from './render/dxf-to-pdf';

/** Lets go of the last comparison, with its two drawings, and of the converted PDFs. */
export function clearDXFCaches(): void {
  clearDiffCache();
  clearConversionCache();
}
