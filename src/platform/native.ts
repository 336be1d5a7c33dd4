import type { NativeFile, NativeRequests } from '#bridge/native';
import { fallbackBridge } from './fallback-bridge';

export interface NativeBridge extends NativeRequests {
  /** The operating system as Node names it; "web" without the shell. */
  platform: string;
  /** The path of a dropped file; empty when it has none. */
  getPathForFile(file: File): Promise<string>;
}

/** The page's only way to files and the desktop. It is the fallback bridge until the shell's is installed. */
export const native: NativeBridge = { ...fallbackBridge };

export function installBridge(bridge: NativeBridge): void {
  Object.assign(native, bridge);
}

export async function readDroppedFile(file: File): Promise<NativeFile> {
  const [buffer, path] = await Promise.all([file.arrayBuffer(), native.getPathForFile(file)]);
  return { name: file.name, path, bytes: new Uint8Array(buffer) };
}
