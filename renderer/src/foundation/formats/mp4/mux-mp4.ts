import { joinBytes } from "#foundation/basics/bytes/join-bytes.ts";

import { PRODUCER } from "../producer.ts";

import { ByteWriter } from "./byte-writer.ts";
import { writeMp4Box, writeMp4FullBox } from "./mp4-box.ts";
import { writeSampleTables, type Mp4Sample } from "./sample-tables.ts";

export interface Mp4VideoTrack {
  /** In pixels. */
  readonly width: number;
  readonly height: number;
  /** Units for a second. */
  readonly timescale: number;
  /** What the encoder tells decoders about its H.264 stream. */
  readonly avcC: Uint8Array;
}

const LARGEST_BOX = 2 ** 32 - 1;
const ONE = 0x1_00_00;
const DOTS_PER_INCH = 72 * ONE;
const UNDETERMINED_LANGUAGE = 0x55_c4;

/**
 * Packs encoded pictures, in the order of decoding, into a file that plays from its start while the rest is still on its
 * way.
 */
export function muxMp4(track: Mp4VideoTrack, samples: readonly Mp4Sample[]): Uint8Array<ArrayBuffer> {
  const [first] = samples;
  if (!first) throw new Error("A video needs at least one frame");
  if (!first.key) throw new Error("The first frame of a video must be a key frame");
  if (track.avcC.length < 7 || track.avcC[0] !== 1) {
    throw new Error("Not an AVCDecoderConfigurationRecord (avcC)");
  }
  const mediaSize = samples.reduce((total, { data }) => total + data.length, 8);
  if (mediaSize > LARGEST_BOX) throw new Error("The video is larger than 4 GB");

  const brands = writeMp4Box("ftyp", new ByteWriter().ascii("isom").u32(512).ascii("isomiso2avc1mp41").concat());
  // Where the pictures begin depends on the size of this box, but not the other way round.
  const { length } = writeMovie(track, samples, 0);
  const mediaHeader = new ByteWriter().u32(mediaSize).ascii("mdat").concat();
  const movie = writeMovie(track, samples, brands.length + length + mediaHeader.length);
  return joinBytes([brands, movie, mediaHeader, ...samples.map(({ data }) => data)]);
}

function writeMovie(track: Mp4VideoTrack, samples: readonly Mp4Sample[], chunkOffset: number): Uint8Array {
  const { width, height, timescale } = track;
  const duration = samples.reduce((total, sample) => total + sample.duration, 0);
  const times = new ByteWriter().zeros(8).u32(timescale).u32(duration).concat();
  const movieHeader = new ByteWriter().bytes(times).u32(ONE).u16(0x1_00).zeros(10).bytes(UNTURNED).zeros(24).u32(2);
  const trackHeader = new ByteWriter().zeros(8).u32(1).zeros(4).u32(duration).zeros(16).bytes(UNTURNED);
  trackHeader.u32(width * ONE).u32(height * ONE);
  const handler = new ByteWriter().zeros(4).ascii("vide").zeros(12).ascii("VideoHandler\0");
  const inThisFile = writeMp4FullBox("url ", 0, 1);
  return writeMp4Box(
    "moov",
    writeMp4FullBox("mvhd", 0, 0, movieHeader.concat()),
    writeMp4Box(
      "trak",
      // Enabled, and part of the movie and of its preview.
      writeMp4FullBox("tkhd", 0, 7, trackHeader.concat()),
      writeMp4Box(
        "mdia",
        writeMp4FullBox("mdhd", 0, 0, times, new ByteWriter().u16(UNDETERMINED_LANGUAGE).u16(0).concat()),
        writeMp4FullBox("hdlr", 0, 0, handler.concat()),
        writeMp4Box(
          "minf",
          writeMp4FullBox("vmhd", 0, 1, new Uint8Array(8)),
          writeMp4Box("dinf", writeMp4FullBox("dref", 0, 0, new ByteWriter().u32(1).concat(), inThisFile)),
          writeSampleTables(describeSamples(track), samples, chunkOffset),
        ),
      ),
    ),
  );
}

/** The matrix that leaves the picture as it is. */
const UNTURNED = new ByteWriter()
  .u32(ONE)
  .zeros(12)
  .u32(ONE)
  .zeros(12)
  .u32(2 ** 30)
  .concat();

const LONGEST_COMPRESSOR_NAME = 31;

function describeSamples({ width, height, avcC }: Mp4VideoTrack): Uint8Array {
  const entry = new ByteWriter().zeros(6).u16(1).zeros(16).u16(width).u16(height);
  entry.u32(DOTS_PER_INCH).u32(DOTS_PER_INCH).zeros(4).u16(1);
  entry
    .u8(PRODUCER.length)
    .ascii(PRODUCER)
    .zeros(LONGEST_COMPRESSOR_NAME - PRODUCER.length);
  entry.u16(24).u16(0xff_ff).bytes(writeMp4Box("avcC", avcC));
  return writeMp4FullBox("stsd", 0, 0, new ByteWriter().u32(1).concat(), writeMp4Box("avc1", entry.concat()));
}
