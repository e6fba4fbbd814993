import { ByteWriter } from "./byte-writer.ts";
import { writeMp4Box, writeMp4FullBox } from "./mp4-box.ts";

export interface Mp4Sample {
  /** One picture, in the form that carries the length of each of its parts. */
  readonly data: Uint8Array;
  /** In units of the track's timescale. */
  readonly duration: number;
  /** Players can begin here. */
  readonly key: boolean;
  /** How much later than in the order of decoding it is shown. */
  readonly compositionOffset?: number;
}

/** Which samples last how long, where players can begin, and where each one lies. */
export function writeSampleTables(
  description: Uint8Array,
  samples: readonly Mp4Sample[],
  chunkOffset: number,
): Uint8Array<ArrayBuffer> {
  const keys = samples.flatMap(({ key }, index) => (key ? [index + 1] : []));
  const offsets = samples.map(({ compositionOffset = 0 }) => compositionOffset);
  const sizes = new ByteWriter().u32(0).u32(samples.length);
  for (const { data } of samples) sizes.u32(data.length);
  return writeMp4Box(
    "stbl",
    description,
    writeMp4FullBox("stts", 0, 0, runs(samples.map(({ duration }) => duration))),
    ...(keys.length < samples.length ? [writeMp4FullBox("stss", 0, 0, table(keys.map((key) => [key])))] : []),
    // Only version 1 has signed offsets.
    ...(offsets.some((offset) => offset !== 0) ? [writeMp4FullBox("ctts", 1, 0, runs(offsets))] : []),
    writeMp4FullBox("stsc", 0, 0, table([[1, samples.length, 1]])),
    writeMp4FullBox("stsz", 0, 0, sizes.concat()),
    writeMp4FullBox("stco", 0, 0, table([[chunkOffset]])),
  );
}

function table(rows: readonly (readonly number[])[]): Uint8Array {
  const written = new ByteWriter().u32(rows.length);
  for (const value of rows.flat()) written.i32(value);
  return written.concat();
}

/** Equal values in a row are written once, with their count. */
function runs(values: readonly number[]): Uint8Array {
  const found: [count: number, value: number][] = [];
  for (const value of values) {
    const last = found.at(-1);
    if (last?.[1] === value) last[0] += 1;
    else found.push([1, value]);
  }
  return table(found);
}
