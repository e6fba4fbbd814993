/** The limits of the H.264 levels: blocks of 16 × 16 pixels in a picture, and in a second. */
const H264_LEVELS = [
  { level: 30, pictureBlocks: 1620, blocksPerSecond: 40_500 },
  { level: 31, pictureBlocks: 3600, blocksPerSecond: 108_000 },
  { level: 32, pictureBlocks: 5120, blocksPerSecond: 216_000 },
  { level: 40, pictureBlocks: 8192, blocksPerSecond: 245_760 },
  { level: 42, pictureBlocks: 8704, blocksPerSecond: 522_240 },
  { level: 50, pictureBlocks: 22_080, blocksPerSecond: 589_824 },
  { level: 51, pictureBlocks: 36_864, blocksPerSecond: 983_040 },
] as const;
/**
 * Taken when no row of a table fits, however large the video is.
 */
const HIGHEST_LEVEL = 52;

/** High profile. */
export function avcCodecString(width: number, height: number, fps: number): string {
  // Blocks that are only partly covered count in full: 1920×1080 has 120 × 68 = 8160 of them.
  const blocks = Math.ceil(width / 16) * Math.ceil(height / 16);
  const fitting = H264_LEVELS.find(
    ({ pictureBlocks, blocksPerSecond }) => blocks <= pictureBlocks && blocks * fps <= blocksPerSecond,
  );
  // The level is written in hexadecimal. 1080p at 30 fps needs 244,800 blocks a second, which fits
  // level 40 and gives `avc1.640028`.
  return `avc1.6400${(fitting?.level ?? HIGHEST_LEVEL).toString(16)}`;
}

/**
 * The rows must stay in rising order, because the first that fits is taken.
 */
const VP9_LEVELS = [
  { level: 31, pixelsPerSecond: 31_334_400 },
  { level: 40, pixelsPerSecond: 66_846_720 },
  { level: 41, pixelsPerSecond: 133_693_440 },
  { level: 50, pixelsPerSecond: 267_386_880 },
  { level: 51, pixelsPerSecond: 534_773_760 },
] as const;

/** Profile 0, with 8 bits for each colour. */
export function vp9CodecString(width: number, height: number, fps: number): string {
  const fitting = VP9_LEVELS.find(({ pixelsPerSecond }) => width * height * fps <= pixelsPerSecond);
  return `vp09.00.${fitting?.level ?? HIGHEST_LEVEL}.08`;
}
