/** An element in pieces, so that the pictures of a long video are copied only once. */
export type EbmlElement = readonly Uint8Array[];

export const EBML_IDS = {
  EBML: 0x1a_45_df_a3,
  EBMLVersion: 0x42_86,
  EBMLReadVersion: 0x42_f7,
  EBMLMaxIDLength: 0x42_f2,
  EBMLMaxSizeLength: 0x42_f3,
  DocType: 0x42_82,
  DocTypeVersion: 0x42_87,
  DocTypeReadVersion: 0x42_85,
  Segment: 0x18_53_80_67,
  Info: 0x15_49_a9_66,
  TimestampScale: 0x2a_d7_b1,
  Duration: 0x44_89,
  MuxingApp: 0x4d_80,
  WritingApp: 0x57_41,
  Tracks: 0x16_54_ae_6b,
  TrackEntry: 0xae,
  TrackNumber: 0xd7,
  TrackUID: 0x73_c5,
  TrackType: 0x83,
  FlagLacing: 0x9c,
  CodecID: 0x86,
  CodecPrivate: 0x63_a2,
  Video: 0xe0,
  PixelWidth: 0xb0,
  PixelHeight: 0xba,
  Cluster: 0x1f_43_b6_75,
  Timestamp: 0xe7,
  SimpleBlock: 0xa3,
  Cues: 0x1c_53_bb_6b,
  CuePoint: 0xbb,
  CueTime: 0xb3,
  CueTrackPositions: 0xb7,
  CueTrack: 0xf7,
  CueClusterPosition: 0xf1,
} as const;
type EbmlId = keyof typeof EBML_IDS;

export const ebmlLength = (element: EbmlElement): number => element.reduce((size, piece) => size + piece.length, 0);

export function writeEbmlElement(id: EbmlId, ...payload: readonly EbmlElement[]): EbmlElement {
  const pieces = payload.flat();
  return [Uint8Array.of(...bigEndian(EBML_IDS[id]), ...sizeBytes(ebmlLength(pieces))), ...pieces];
}

export const ebmlUnsigned = (id: EbmlId, value: number): EbmlElement =>
  writeEbmlElement(id, [Uint8Array.from(bigEndian(Math.max(0, Math.floor(value))))]);

export const ebmlText = (id: EbmlId, text: string): EbmlElement =>
  writeEbmlElement(id, [new TextEncoder().encode(text)]);

export function ebmlFloat(id: EbmlId, value: number): EbmlElement {
  const bytes = new Uint8Array(8);
  new DataView(bytes.buffer).setFloat64(0, value);
  return writeEbmlElement(id, [bytes]);
}

/** In as few bytes as it needs, or in that many. */
function bigEndian(value: number, length = 1): readonly number[] {
  const bytes: number[] = [];
  // Too large for shifts, which keep 32 bits.
  for (let rest = value; rest > 0 || bytes.length < length; rest = Math.floor(rest / 256)) bytes.unshift(rest % 256);
  return bytes;
}

/** The first byte also tells, by its highest bit, how many there are. All bits set would mean an unknown size. */
export function sizeBytes(size: number): readonly number[] {
  for (let length = 1; length <= 8; length += 1) {
    if (size < 2 ** (7 * length) - 1) {
      const [first = 0, ...others] = bigEndian(size, length);
      return [first | (2 ** (8 - length)), ...others];
    }
  }
  throw new Error("EBML size too large");
}
