import type { ChromeLayout } from "#interface/kit/buttons/chrome-button.tsx";

/** In pixels, from the properties that draw the buttons. */
export interface ChromeMetrics {
  readonly row: number;
  readonly well: number;
  /** All that a label takes beside its text, and a caption. */
  readonly labelInset: number;
  readonly captionInset: number;
  readonly gap: number;
  readonly edge: number;
}

export type ClusterWidths = Readonly<Record<ChromeLayout, number>>;

const BUTTON_GAP = 2;
const SEPARATOR = 13;

export function clusterWidths(
  texts: readonly { readonly label: number; readonly caption: number }[],
  separators: number,
  { row, well, labelInset, captionInset }: ChromeMetrics,
): ClusterWidths {
  const gaps = texts.length === 0 ? 0 : (texts.length - 1) * BUTTON_GAP + separators * SEPARATOR;
  const total = (width: (text: (typeof texts)[number]) => number): number =>
    Math.ceil(texts.reduce((sum, text) => sum + Math.max(row, width(text)), gaps));
  return {
    row: total(({ label }) => (row - well) / 2 + well + labelInset + label),
    stack: total(({ caption }) => Math.max(well, caption + captionInset) + 8),
    icon: total(() => row),
  };
}

export interface BottomFit {
  readonly layout: ChromeLayout;
  readonly statusAbove: boolean;
  readonly left: number;
  readonly right: number;
}

interface BottomRoom extends Pick<ChromeMetrics, "gap" | "edge"> {
  readonly width: number;
  /** What the status needs to stand in the row; 0 never lets it. */
  readonly statusRoom: number;
}

/** The first layout in which both clusters fit, else the last. */
export function fitChromeLayout(
  { width, edge, gap, statusRoom }: BottomRoom,
  left: ClusterWidths,
  right: ClusterWidths,
  order: readonly ChromeLayout[],
): BottomFit {
  const free = (layout: ChromeLayout): number => width - 2 * edge - left[layout] - right[layout] - 2 * gap;
  const layout = order.find((each) => free(each) >= 0) ?? order.at(-1) ?? "icon";
  return {
    layout,
    statusAbove: statusRoom === 0 || free(layout) < statusRoom,
    left: left[layout],
    right: right[layout],
  };
}
