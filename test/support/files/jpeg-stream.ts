interface JpegHead {
  readonly width: number;
  readonly height: number;
  /** 0xC0 is the usual one, and 0xC3 that of sensor data. */
  readonly frame?: number;
  readonly bits?: number;
  /** As in EXIF data. */
  readonly orientation?: number;
}

const twoBytes = (value: number): readonly number[] => [value >> 8, value & 255];

function segment(marker: number, data: readonly number[]): readonly number[] {
  return [0xff, marker, ...twoBytes(data.length + 2), ...data];
}

/** As a phone writes it behind the first mark of a photo. */
export const exifSegment = (orientation: number): readonly number[] =>
  segment(0xe1, [
    ...Buffer.from("Exif\0\0MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0", "latin1"),
    orientation,
    0,
    0,
  ]);

const START = [0xff, 0xd8];
/** With a mark that stands alone. */
const CODED_DATA = [1, 2, 0xff, 0, 3, 0xff, 0xd0, 4];
const END = [0xff, 0xd9];

/** A whole JPEG stream, but for its pixels. */
export function jpegStream({ width, height, frame = 0xc0, bits = 8, orientation }: JpegHead): Uint8Array<ArrayBuffer> {
  return Uint8Array.from([
    ...START,
    ...(orientation === undefined ? [] : exifSegment(orientation)),
    ...segment(0xc4, [0, 0]),
    0xff, // Markers may be preceded by any number of these.
    ...segment(frame, [bits, ...twoBytes(height), ...twoBytes(width), 1, 1, 0x11, 0]),
    ...segment(0xda, [1, 1, 0, 0, 63, 0]),
    ...CODED_DATA,
    ...END,
  ]);
}
