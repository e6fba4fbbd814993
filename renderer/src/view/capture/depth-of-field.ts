import type { DepthOfField } from "#view/scene/surroundings/environment.ts";

type Lens = Pick<DepthOfField, "fStop" | "maxBlur">;

/** Past what the picture shows, everything counts as this much further away. */
const BACKGROUND_FACTOR = 2;

/** Blurs a picture, in straight colours, by how far each pixel lies from what is in focus; distances are in millimetres. */
export function depthOfFieldBlur(
  rgba: Uint8ClampedArray,
  distances: Float32Array,
  width: number,
  height: number,
  focusDistance: number,
  lens: Lens,
): Uint8ClampedArray<ArrayBuffer> {
  let farthest = focusDistance;
  for (const distance of distances) if (distance !== Infinity && distance > farthest) farthest = distance;
  const radii = distances.map(
    (distance) =>
      height * dofBlurFraction(distance === Infinity ? farthest * BACKGROUND_FACTOR : distance, focusDistance, lens),
  );
  const blurredRows = boxBlurPass(premultiplied(rgba), radii, width, height, true);
  return straight(boxBlurPass(blurredRows, radii, width, height, false));
}

/** The radius of the blur as a fraction of the picture's height: it grows with the distance from what is in focus. */
export function dofBlurFraction(distance: number, focusDistance: number, { fStop, maxBlur }: Lens): number {
  if (!(distance > 0 && focusDistance > 0)) return 0;
  return Math.min(maxBlur, ((Math.abs(distance - focusDistance) / distance) * maxBlur * 1.4 * 2) / fStop);
}

/**
 * Gives each pixel the mean of its neighbours in its row, or in its column, within its own radius. Sums that run along
 * the line make the time independent of the radii.
 */
export function boxBlurPass(
  pixels: Float32Array,
  radii: Float32Array,
  width: number,
  height: number,
  horizontal: boolean,
): Float32Array<ArrayBuffer> {
  const blurred = new Float32Array(pixels.length);
  const [lineCount, length] = horizontal ? [height, width] : [width, height];
  const [lineStep, step] = horizontal ? [width, 1] : [1, width];
  const sums = new Float64Array(4 * (length + 1));
  for (let line = 0; line < lineCount; line += 1) {
    for (let i = 0; i < length; i += 1) {
      const at = 4 * (line * lineStep + i * step);
      for (let channel = 0; channel < 4; channel += 1) {
        sums[4 * i + 4 + channel] = (sums[4 * i + channel] ?? 0) + (pixels[at + channel] ?? 0);
      }
    }
    for (let i = 0; i < length; i += 1) {
      const pixel = line * lineStep + i * step;
      const radius = Math.round(radii[pixel] ?? 0);
      const start = 4 * Math.max(0, i - radius);
      const end = 4 * Math.min(length, i + radius + 1);
      for (let channel = 0; channel < 4; channel += 1) {
        blurred[4 * pixel + channel] =
          radius < 1
            ? (pixels[4 * pixel + channel] ?? 0)
            : (4 * ((sums[end + channel] ?? 0) - (sums[start + channel] ?? 0))) / (end - start);
      }
    }
  }
  return blurred;
}

function premultiplied(rgba: Uint8ClampedArray): Float32Array {
  const pixels = new Float32Array(rgba.length);
  for (let at = 0; at < rgba.length; at += 4) {
    const alpha = rgba[at + 3] ?? 0;
    for (let channel = at; channel < at + 3; channel += 1) pixels[channel] = ((rgba[channel] ?? 0) * alpha) / 255;
    pixels[at + 3] = alpha;
  }
  return pixels;
}

function straight(pixels: Float32Array): Uint8ClampedArray<ArrayBuffer> {
  const rgba = new Uint8ClampedArray(pixels.length);
  for (let at = 0; at < pixels.length; at += 4) {
    const alpha = pixels[at + 3] ?? 0;
    if (alpha <= 1e-6) continue;
    for (let channel = at; channel < at + 3; channel += 1) rgba[channel] = ((pixels[channel] ?? 0) * 255) / alpha;
    rgba[at + 3] = alpha;
  }
  return rgba;
}
