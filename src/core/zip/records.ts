/** Signatures and fixed sizes of the ZIP records (PKWARE APPNOTE 4.3). All numbers are little-endian. */
export const LOCAL_HEADER = { signature: 0x04034b50, size: 30 };
export const CENTRAL_HEADER = { signature: 0x02014b50, size: 46 };
export const END_RECORD = { signature: 0x06054b50, size: 22 };

export const METHOD = { stored: 0, deflated: 8 };
export const FLAG = { encrypted: 0x0001, sizesFollowData: 0x0008, utf8Names: 0x0800 };
