/*
 * Tests the WebM muxer by reading its output back with a small EBML parser. elementsOf splits
 * bytes into sibling elements and inside keeps those with a given id, so a test can go down from
 * the segment to clusters, blocks and cues. Further cases cover sizes at the limits of their
 * encoding and frames that are refused.
 */
import { expect, it } from "vitest";

import { EBML_IDS, sizeBytes } from "./ebml.ts";
import { muxWebm, type WebmFrame } from "./mux-webm.ts";

const TRACK = { width: 640, height: 360 };
const frame = (timestampMs: number, key = false): WebmFrame => ({ data: Uint8Array.of(1, 2, 3), timestampMs, key });

interface Found {
  readonly id: number;
  readonly start: number;
  readonly payload: Uint8Array;
}

/** The elements that stand one after the other. */
function elementsOf(bytes: Uint8Array): readonly Found[] {
  const found: Found[] = [];
  for (let at = 0; at < bytes.length;) {
    const start = at;
    const number = (keepsMarker: boolean): number => {
      // The leading zeros of the first byte give the length. clz32 counts 24 more than a byte has,
      // so 0x1a gives 27 - 23 = 4 and 0x81 gives 1.
      const length = Math.clz32(bytes[at] ?? 0) - 23;
      const [first = 0, ...others] = bytes.subarray(at, at + length);
      at += length;
      // Ids keep their marker bit, as in EBML_IDS, but sizes lose it: 0x40 0x7f is masked with 63
      // and reads as 127.
      return others.reduce((sum, byte) => sum * 256 + byte, keepsMarker ? first : first & (2 ** (8 - length) - 1));
    };
    const id = number(true);
    const size = number(false);
    found.push({ id, start, payload: bytes.subarray(at, at + size) });
    at += size;
  }
  return found;
}

const inside = (bytes: Uint8Array, id: number): readonly Found[] =>
  elementsOf(bytes).filter((found) => found.id === id);
const numberOf = ({ payload }: Found): number => payload.reduce((sum, byte) => sum * 256 + byte, 0);

it("begins a cluster with each key frame and after 30 s, and points at every one", () => {
  // The cluster at 2000 holds its key frame and the 30 frames up to 31033.5. The next, at 32033.5,
  // is more than 30 s in and opens a cluster with the 10 that remain.
  const late = Array.from({ length: 40 }, (_, second) => frame(2000 + 1000 * second + 33.5));
  const file = muxWebm(TRACK, [frame(0, true), frame(33.4), frame(2000, true), ...late], 43_000);
  const [segment] = inside(file, EBML_IDS.Segment).map(({ payload }) => payload);
  if (!segment) throw new Error("No segment");
  const clusters = inside(segment, EBML_IDS.Cluster).map(({ start, payload }) => {
    const [time] = elementsOf(payload).map(numberOf);
    // These four bytes are the track number, two for the time since the cluster began, and the
    // flags, where 0x80 marks a key frame.
    const blocks = inside(payload, EBML_IDS.SimpleBlock).map((block) => Array.from(block.payload.subarray(0, 4)));
    return { start, time, first: blocks[0], second: blocks[1], count: blocks.length };
  });
  expect(clusters).toMatchObject([
    { time: 0, count: 2, first: [0x81, 0, 0, 0x80], second: [0x81, 0, 33, 0] },
    { time: 2000, count: 31, second: [0x81, 0, 34, 0] },
    { time: 32_034, count: 10, first: [0x81, 0, 0, 0] },
  ]);
  const cues = inside(segment, EBML_IDS.Cues)
    .flatMap(({ payload }) => elementsOf(payload))
    .map(({ payload }) => {
      const [time, places] = elementsOf(payload);
      const [, position] = elementsOf(places?.payload ?? payload);
      return [time, position].map((element) => element && numberOf(element));
    });
  // Cue positions count from the start of the segment's payload, just as start does here.
  expect(cues).toEqual(clusters.map(({ time, start }) => [time, start]));
});

// A size of 127 would set all seven value bits of a single byte, so it takes two, and 2 ** 14 - 1
// takes three for the same reason.
it("never writes a size that would mean an unknown one", () => {
  expect([126, 127, 2 ** 14 - 2, 2 ** 14 - 1].map(sizeBytes)).toEqual([
    [0xfe],
    [0x40, 0x7f],
    [0x7f, 0xfe],
    [0x20, 0x3f, 0xff],
  ]);
});

// In the last row the second frame lies 40,000 ms before its cluster, beyond what the signed 16
// bits of a block's time can hold.
it.each([
  ["nothing", [], "A video needs at least one frame"],
  ["what can't be decoded from its start", [frame(0)], "The first frame of a video must be a key frame"],
  ["frames far before their cluster", [frame(40_000, true), frame(0)], "Block timecode out of range"],
])("refuses %s", (_what, frames, message) => {
  expect(() => muxWebm(TRACK, frames, 1000)).toThrow(message);
});
