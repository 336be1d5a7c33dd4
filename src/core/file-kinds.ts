/** What a file's name says about its kind. The shell and the page must agree on these. */
import { extensionOf } from './file-names';

export const IMAGE_EXTENSIONS = ['png', 'jpg', 'jpeg', 'webp', 'bmp', 'gif'];
export const SESSION_EXTENSIONS = ['tavrick', 'orvane', 'json'];
export const NAMED_CAM_EXTENSIONS = [
  'gbr ger art pho top bot gtl gbl gbs gts gto gbo gtp gbp gko gpb gpt cmp sol stc sts plc pls crc crs',
  'drl xln ncd drd exc tap rou',
  'ipc d356 net',
].flatMap((family) => family.split(' '));
const NUMBERED_CAM_EXTENSION = /^(gm|gd|gg|g|gp|l|ly)\d+$/;

export const isDxfName = (name: string): boolean => extensionOf(name) === 'dxf';

export const isPdfName = (name: string): boolean => extensionOf(name) === 'pdf';

export const isImageName = (name: string): boolean => IMAGE_EXTENSIONS.includes(extensionOf(name));

export const isSessionName = (name: string): boolean => SESSION_EXTENSIONS.includes(extensionOf(name));

/** A Gerber layer, a drill or rout file, or a netlist; not an archive of them. */
export function isCamName(name: string): boolean {
  const extension = extensionOf(name);
  return NAMED_CAM_EXTENSIONS.includes(extension) || NUMBERED_CAM_EXTENSION.test(extension);
}

/** A DXF drawing, a CAM file or an archive of CAM files. */
export const isCadOrCamName = (name: string): boolean => isCamName(name) || ['dxf', 'zip'].includes(extensionOf(name));

/** Whether some view of the program opens files of this kind. */
export function isOpenableName(name: string): boolean {
  return isPdfName(name) || isImageName(name) || isCadOrCamName(name) || isSessionName(name);
}
