/**
 * Drawing leaves colours multiplied by how much of the pixel they cover. Pictures are stored with their full colours;
 * otherwise every outline would get a dark fringe. Changes the pixels in place.
 */
export function straightenAlpha(rgba: Uint8ClampedArray): void {
  for (let at = 0; at < rgba.length; at += 4) {
    const alpha = rgba[at + 3] ?? 0;
    if (alpha === 0 || alpha === 255) continue;
    for (let channel = at; channel < at + 3; channel += 1) rgba[channel] = ((rgba[channel] ?? 0) * 255) / alpha;
  }
}
