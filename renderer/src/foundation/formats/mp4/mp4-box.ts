import { ByteWriter } from "./byte-writer.ts";

/** An MP4 file is made of boxes: their size, four letters, and what is in them. */
export function writeMp4Box(type: string, ...payload: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const size = payload.reduce((total, { length }) => total + length, 8);
  const box = new ByteWriter().u32(size).ascii(type);
  for (const piece of payload) box.bytes(piece);
  return box.concat();
}

export const writeMp4FullBox = (
  type: string,
  version: number,
  flags: number,
  ...payload: readonly Uint8Array[]
): Uint8Array<ArrayBuffer> => writeMp4Box(type, new ByteWriter().u8(version).u24(flags).concat(), ...payload);
