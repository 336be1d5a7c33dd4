import { decodeAs, decodeText } from '#core/encodings';

export type DXFSource = string | Uint8Array | ArrayBuffer | null;

const HEADER_BYTES = 16_384;

const CODE_PAGES = new Map([
  ['ANSI_932', 'shift_jis'],
  ['DOS932', 'shift_jis'],
  ['SJIS', 'shift_jis'],
  ['ANSI_936', 'gb18030'],
  ['GB2312', 'gb18030'],
  ['GBK', 'gb18030'],
  ['ANSI_950', 'big5'],
  ['BIG5', 'big5'],
  ['ANSI_949', 'euc-kr'],
  ['KSC5601', 'euc-kr'],
  ['DOS866', 'ibm866'],
  ['ISO8859-1', 'windows-1252'],
  ['ISO8859-2', 'iso-8859-2'],
  ['ISO8859-5', 'iso-8859-5'],
  ['ANSI_874', 'windows-874'],
  ['ANSI_1250', 'windows-1250'],
  ['ANSI_1251', 'windows-1251'],
  ['ANSI_1252', 'windows-1252'],
  ['ANSI_1253', 'windows-1253'],
  ['ANSI_1254', 'windows-1254'],
  ['ANSI_1255', 'windows-1255'],
  ['ANSI_1256', 'windows-1256'],
  ['ANSI_1257', 'windows-1257'],
  ['ANSI_1258', 'windows-1258'],
]);

function statedEncoding(bytes: Uint8Array): string | undefined {
  const header = decodeAs('ascii', bytes.subarray(0, HEADER_BYTES)) ?? '';
  const codePage = /\$DWGCODEPAGE\s+\d+\s+([\w-]+)/i.exec(header)?.[1] ?? '';
  return CODE_PAGES.get(codePage.toUpperCase());
}

export function decodeDXFBytes(source?: DXFSource): string {
  if (!source) return '';
  if (typeof source === 'string') return source;
  const bytes = source instanceof Uint8Array ? source : new Uint8Array(source);
  return decodeText(bytes, statedEncoding(bytes));
}
