import { closeSync, openSync, readSync } from 'node:fs';

export interface PictureSize {
  readonly width: number;
  readonly height: number;
}

/** Reads the size from the first bytes, in each of the three forms that a WebP file can have. */
export function sizeOfWebp(path: string): PictureSize {
  const head = Buffer.alloc(30);
  const file = openSync(path, 'r');
  try {
    readSync(file, head, 0, head.length, 0);
  } finally {
    closeSync(file);
  }
  switch (head.toString('latin1', 12, 16)) {
    case 'VP8 ':
      return { width: head.readUInt16LE(26) & 0x3fff, height: head.readUInt16LE(28) & 0x3fff };
    case 'VP8L': {
      const bits = head.readUInt32LE(21);
      return { width: (bits & 0x3fff) + 1, height: ((bits >>> 14) & 0x3fff) + 1 };
    }
    case 'VP8X':
      return { width: head.readUIntLE(24, 3) + 1, height: head.readUIntLE(27, 3) + 1 };
    default:
      throw new Error(`${path} is no WebP picture`);
  }
}
