/** For each strength from 0 to 255 the one that the file wants in its place. */
type Curve = readonly number[];

interface Mask {
  readonly from: "luminosity" | "alpha";
  readonly curve: Curve | undefined;
}

const masks = new Map<string, Mask>();

function named(mask: Mask): string {
  const name = `mask ${masks.size}`;
  masks.set(name, mask);
  return name;
}

/** Threads have none of the SVG filters with which the PDF library makes a mask of a picture: `drawsMasks` does it. */
export class MaskFilters {
  readonly addLuminosityFilter = (curve?: Curve): string => named({ from: "luminosity", curve });
  readonly addAlphaFilter = (curve?: Curve): string => named({ from: "alpha", curve });
  /** Colours stay as they are, where a file would adapt them to a certain printer. */
  readonly addFilter = (): string => "none";
  readonly addHCMFilter = (): string => "none";
  readonly addHighlightHCMFilter = (): string => "none";
  readonly destroy = (): void => {};
}

type DrawPart = Parameters<OffscreenCanvasRenderingContext2D["drawImage"]>;

/** Has a context obey the names that `MaskFilters` gives out, for the one picture that is drawn next. */
export function drawsMasks(context: OffscreenCanvasRenderingContext2D): OffscreenCanvasRenderingContext2D {
  let mask: Mask | undefined;
  const drawImage = context.drawImage.bind(context);
  Object.defineProperty(context, "filter", {
    get: () => "none",
    set(name: string) {
      mask = masks.get(name);
    },
  });
  const drawMasked = (...part: DrawPart): void => {
    drawImage(...(mask ? partOfMask(part, mask) : part));
    mask = undefined;
  };
  return Object.assign(context, { drawImage: drawMasked });
}

/** Only what is about to be drawn: the library masks each stroke by itself. */
function partOfMask([picture, x, y, width, height, ...place]: DrawPart, { from, curve }: Mask): DrawPart {
  const part = new OffscreenCanvas(Math.max(1, width), Math.max(1, height));
  const context = part.getContext("2d", { willReadFrequently: true });
  if (!context) throw new Error("The PDF could not be rendered (no 2D canvas)");
  context.drawImage(picture, -x, -y);
  const pixels = context.getImageData(0, 0, part.width, part.height);
  const { data } = pixels;
  for (let at = 0; at < data.length; at += 4) {
    const [red = 0, green = 0, blue = 0, alpha = 0] = [data[at], data[at + 1], data[at + 2], data[at + 3]];
    const strength = from === "alpha" ? alpha : Math.round(0.3 * red + 0.59 * green + 0.11 * blue);
    data[at + 3] = curve?.[strength] ?? strength;
  }
  context.putImageData(pixels, 0, 0);
  return [part, 0, 0, width, height, ...place];
}
