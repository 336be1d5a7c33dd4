import type { ExportedPage } from '#features/dxf-workbench';
import { currentDocument } from './state';

/** The page on screen with its pending markups and measurements, for the DXF export. */
export async function pageForDXFExport(): Promise<ExportedPage | undefined> {
  const { doc, name, cur, ann, meas } = currentDocument();
  if (!doc) return undefined;
  const annotations = [...(ann[cur] ?? []), ...(meas[cur] ?? [])];
  const [page, layers] = await Promise.all([doc.getPage(cur + 1), doc.getOptionalContentConfig()]);
  return { documentName: name, pageNumber: cur + 1, page, layers, annotations };
}
