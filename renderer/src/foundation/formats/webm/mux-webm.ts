/*
 * Lays out a WebM file with one video track from frames that are already encoded. The frames are
 * gathered into clusters, whose blocks hold times relative to their cluster. Clusters are turned
 * into bytes before the index is made, since each cue needs the length of all that precedes its
 * cluster in the segment.
 */
import { joinBytes } from "#foundation/basics/bytes/join-bytes.ts";

import { PRODUCER } from "../producer.ts";

import { ebmlFloat, ebmlLength, ebmlText, ebmlUnsigned, writeEbmlElement, type EbmlElement } from "./ebml.ts";

export interface WebmVideoTrack {
  readonly codecId?: string;
  readonly codecPrivate?: Uint8Array;
  /** In pixels. */
  readonly width: number;
  readonly height: number;
}

export interface WebmFrame {
  readonly data: Uint8Array;
  readonly timestampMs: number;
  /** Players can begin here. */
  readonly key: boolean;
}

/** Blocks tell their time in 16 bits. */
const LONGEST_CLUSTER_MS = 30_000;
/**
 * Makes one tick a millisecond, so duration, cluster, cue and block times are all written in
 * milliseconds.
 */
const NANOSECONDS_IN_MS = 1_000_000;

interface Cluster {
  readonly time: number;
  readonly blocks: EbmlElement[];
}

/** Packs encoded pictures, in their order, into a file with an index at its end. */
export function muxWebm(
  track: WebmVideoTrack,
  frames: readonly WebmFrame[],
  durationMs: number,
): Uint8Array<ArrayBuffer> {
  const [first] = frames;
  if (!first) throw new Error("A video needs at least one frame");
  if (!first.key) throw new Error("The first frame of a video must be a key frame");
  const info = writeEbmlElement(
    "Info",
    ebmlUnsigned("TimestampScale", NANOSECONDS_IN_MS),
    ebmlFloat("Duration", durationMs),
    ebmlText("MuxingApp", PRODUCER),
    ebmlText("WritingApp", PRODUCER),
  );
  const tracks = writeTracks(track);
  const clusters = clustersOf(frames);
  const written = clusters.map(({ time, blocks }) =>
    writeEbmlElement("Cluster", ebmlUnsigned("Timestamp", time), ...blocks),
  );
  // Cue positions count from the start of the segment's content, so the header is not added. With
  // 50 bytes of info and 100 of tracks, the first cluster is at 150.
  let position = ebmlLength(info) + ebmlLength(tracks);
  const cues = clusters.map(({ time }, index) => {
    const cue = writeEbmlElement(
      "CuePoint",
      ebmlUnsigned("CueTime", time),
      writeEbmlElement("CueTrackPositions", ebmlUnsigned("CueTrack", 1), ebmlUnsigned("CueClusterPosition", position)),
    );
    // Moved on only after the cue is made, as a cue names where its own cluster starts.
    position += ebmlLength(written[index] ?? []);
    return cue;
  });
  return joinBytes([
    ...HEADER,
    ...writeEbmlElement("Segment", info, tracks, ...written, writeEbmlElement("Cues", ...cues)),
  ]);
}

const HEADER = writeEbmlElement(
  "EBML",
  ebmlUnsigned("EBMLVersion", 1),
  ebmlUnsigned("EBMLReadVersion", 1),
  ebmlUnsigned("EBMLMaxIDLength", 4),
  ebmlUnsigned("EBMLMaxSizeLength", 8),
  ebmlText("DocType", "webm"),
  ebmlUnsigned("DocTypeVersion", 4),
  ebmlUnsigned("DocTypeReadVersion", 2),
);

const writeTracks = ({ codecId = "V_VP9", codecPrivate, width, height }: WebmVideoTrack): EbmlElement =>
  writeEbmlElement(
    "Tracks",
    writeEbmlElement(
      "TrackEntry",
      ebmlUnsigned("TrackNumber", 1),
      ebmlUnsigned("TrackUID", 1),
      ebmlUnsigned("TrackType", 1),
      ebmlUnsigned("FlagLacing", 0),
      ebmlText("CodecID", codecId),
      codecPrivate ? writeEbmlElement("CodecPrivate", [codecPrivate]) : [],
      writeEbmlElement("Video", ebmlUnsigned("PixelWidth", width), ebmlUnsigned("PixelHeight", height)),
    ),
  );

/** The index names clusters, so each picture that players can begin with opens one. */
function clustersOf(frames: readonly WebmFrame[]): readonly Cluster[] {
  const clusters: Cluster[] = [];
  for (const frame of frames) {
    const time = Math.round(frame.timestampMs);
    let cluster = clusters.at(-1);
    // After a cluster at 0, a frame at 30000 still joins it and one at 30001 opens the next, well
    // before the block's limit of 32767.
    if (!cluster || frame.key || time - cluster.time > LONGEST_CLUSTER_MS) {
      cluster = { time, blocks: [] };
      clusters.push(cluster);
    }
    cluster.blocks.push(writeSimpleBlock(frame, cluster.time));
  }
  return clusters;
}

const TRACK_ONE = 0x81;
const KEY_FRAME = 0x80;

export function writeSimpleBlock({ data, timestampMs, key }: WebmFrame, clusterMs: number): EbmlElement {
  // Rounded before the subtraction, as the cluster's time was, so that both add up to the frame's
  // rounded time. Negative for a frame earlier than its cluster.
  const time = Math.round(timestampMs) - clusterMs;
  if (time < -(2 ** 15) || time >= 2 ** 15) throw new Error("Block timecode out of range");
  // The offset is signed, high byte first, and the array keeps the low 8 bits of each value: 300
  // becomes 1 and 44, -1 becomes 255 and 255.
  return writeEbmlElement("SimpleBlock", [Uint8Array.of(TRACK_ONE, time >> 8, time, key ? KEY_FRAME : 0), data]);
}
