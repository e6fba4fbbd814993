/*
 * Packs tiny made-up frames into an MP4, then finds single tables in the resulting bytes and
 * compares their raw numbers. Frames share three bytes of data and differ only in the fields a
 * test overrides. Refused input is told by its message.
 */
import { expect, it } from "vitest";

import { muxMp4, type Mp4VideoTrack } from "./mux-mp4.ts";
import type { Mp4Sample } from "./sample-tables.ts";

const TRACK: Mp4VideoTrack = {
  width: 640,
  height: 360,
  timescale: 30_000,
  avcC: Uint8Array.of(1, 100, 0, 31, 255, 225, 0),
};
const sample = (fields: Partial<Mp4Sample> = {}): Mp4Sample => ({
  data: Uint8Array.of(7, 8, 9),
  duration: 1000,
  key: false,
  ...fields,
});
const key = sample({ key: true });

/** The numbers in a box that holds a table, after its version and flags. */
function tableOf(file: Uint8Array, type: string): readonly number[] | null {
  // The movie box is written before the pictures, so the first match is the table and not picture
  // data that happens to hold the same letters.
  const at = Buffer.from(file).indexOf(type, 0, "latin1");
  if (at === -1) return null;
  const view = new DataView(file.buffer);
  const size = view.getUint32(at - 4);
  // The size also counts 12 bytes before the table: the size itself, the letters, and the version
  // with its flags. A box of 40 bytes holds 7 numbers.
  return Array.from({ length: (size - 12) / 4 }, (_, index) => view.getInt32(at + 8 + 4 * index));
}

it("says how long frames last, where players can begin, and in which order they are shown", () => {
  const file = muxMp4(TRACK, [key, sample({ compositionOffset: 2000 }), sample({ duration: 500 }), key]);
  expect(["stts", "stss", "ctts", "stsc", "stsz"].map((type) => tableOf(file, type))).toEqual([
    [3, 2, 1000, 1, 500, 1, 1000],
    [2, 1, 4],
    [3, 1, 0, 1, 2000, 2, 0],
    [1, 1, 4, 1],
    [0, 4, 3, 3, 3, 3],
  ]);
  const [, start = 0] = tableOf(file, "stco") ?? [];
  expect([...file.subarray(start)]).toEqual([7, 8, 9, 7, 8, 9, 7, 8, 9, 7, 8, 9]);
});

it("leaves out the tables that say nothing", () => {
  const file = muxMp4(TRACK, [key]);
  expect([tableOf(file, "stss"), tableOf(file, "ctts")]).toEqual([null, null]);
});

/**
 * Three whole quarters and one that is 7 bytes short, plus the header of 8, come to 2 ** 32 + 1,
 * just above the limit of 2 ** 32 - 1. They are views of one buffer.
 */
const quarter = new Uint8Array(2 ** 30);
it.each([
  ["nothing", TRACK, [], "A video needs at least one frame"],
  ["what can't be decoded from its start", TRACK, [sample()], "The first frame of a video must be a key frame"],
  ["an unknown stream", { ...TRACK, avcC: new Uint8Array(7) }, [key], "Not an AVCDecoderConfigurationRecord (avcC)"],
  [
    "more than sizes of 32 bits can tell",
    TRACK,
    [sample({ key: true, data: quarter }), ...[quarter, quarter, quarter.subarray(7)].map((data) => sample({ data }))],
    "The video is larger than 4 GB",
  ],
])("refuses %s", (_what, track, samples, message) => {
  expect(() => muxMp4(track, samples)).toThrow(message);
});
