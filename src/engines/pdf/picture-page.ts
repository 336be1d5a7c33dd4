import { joinBytes } from '#core/collections';
import type { Size } from '#core/geometry';
import type { UprightJpeg } from '#core/jpeg';
import type { OpaquePng } from '#core/png';
import { encodeUtf8 } from '#core/text';

/** A picture that a PDF can hold as it is. */
export type PackedPicture = OpaquePng | UprightJpeg;

const COLOURS: Record<number, string> = { 1: '/DeviceGray', 3: '/DeviceRGB', 4: '/DeviceCMYK' };
/** A JPEG of four inks counts them from full to none. */
const INVERTED = '/Decode[1 0 1 0 1 0 1 0]';

const hexOf = (bytes: Uint8Array): string => Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');

function packingOf({ width, bitsPerSample, samplesPerPixel, ...picture }: PackedPicture): string {
  if ('file' in picture) return `/Filter/DCTDecode${samplesPerPixel === 4 ? INVERTED : ''}`;
  const rows = `/Colors ${samplesPerPixel}/BitsPerComponent ${bitsPerSample}/Columns ${width}`;
  return `/Filter/FlateDecode/DecodeParms<</Predictor 15${rows}>>`;
}

/**
 * A PDF whose one page, with its size in points, is the picture. The general writer would copy a scan several times, and
 * takes longer to load than a small one takes to open.
 */
export function pdfOfPicture(page: Size, picture: PackedPicture): Uint8Array {
  const data = 'file' in picture ? [picture.file] : picture.rows;
  const palette = 'palette' in picture ? picture.palette : undefined;
  const colours = palette
    ? `[/Indexed/DeviceRGB ${palette.length / 3 - 1}<${hexOf(palette)}>]`
    : COLOURS[picture.samplesPerPixel];
  const size = data.reduce((total, { length }) => total + length, 0);
  const content = `q ${page.width} 0 0 ${page.height} 0 0 cm/Picture Do Q`;
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    `<</Type/Page/Parent 2 0 R/MediaBox[0 0 ${page.width} ${page.height}]/Contents 4 0 R/Resources<</XObject<</Picture 5 0 R>>>>>>`,
    `<</Length ${content.length}>>\nstream\n${content}\nendstream`,
    `<</Type/XObject/Subtype/Image/Width ${picture.width}/Height ${picture.height}/ColorSpace ${colours}
/BitsPerComponent ${picture.bitsPerSample}${packingOf(picture)}/Length ${size}>>\nstream\n`,
  ];
  let before = '%PDF-1.5';
  let table = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n`;
  for (const [index, object] of objects.entries()) {
    before += '\n';
    table += `${String(before.length).padStart(10, '0')} 00000 n \n`;
    before += `${index + 1} 0 obj\n${object}${index + 1 < objects.length ? '\nendobj' : ''}`;
  }
  const end = '\nendstream\nendobj\n';
  const trailer = `trailer\n<</Root 1 0 R/Size ${objects.length + 1}>>\nstartxref\n${before.length + size + end.length}\n%%EOF\n`;
  return joinBytes([encodeUtf8(before), ...data, encodeUtf8(`${end}${table}${trailer}`)]);
}
