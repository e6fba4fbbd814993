/*
 * Works out which form of button lets the bottom clusters fit beside the side columns, and hands
 * the result to React and the style sheet. The hook measures in a layout effect and again whenever
 * the window, the fonts, the parts of the shell or the touch setting change. Each measurement
 * reads sizes from the style sheet, adds up the text widths and leaves the choice to
 * fitChromeLayout. State changes only when the fit really differs.
 */
import { useLayoutEffect, useState, type CSSProperties } from "react";

import { automationEndpointStore } from "#interface/agent-api/endpoint/endpoint-store.ts";
import type { ChromeLayout } from "#interface/kit/buttons/chrome-button.tsx";
import { listModeButtons } from "#interface/ui-modules/mode-buttons.ts";
import { useSelected } from "#store/use-selected.ts";

import type { Chrome } from "../frame/use-chrome.ts";

import { clusterWidths, fitChromeLayout, type BottomFit, type ChromeMetrics } from "./fit-clusters.ts";
import { modeToggles, panelToggles } from "./toggles.ts";

/**
 * One drawing context shared by all measurements; it is made on first need and asked for again as
 * long as there is none.
 */
let canvas: CanvasRenderingContext2D | null | undefined;

function textWidth(text: string, size: number, family: string): number {
  canvas ??= document.createElement("canvas").getContext("2d");
  // Without a context the width is estimated: 10 characters at 13 px count as 72.8 px.
  if (!canvas) return text.length * size * 0.56;
  canvas.font = `${size}px ${family}`;
  return canvas.measureText(text).width;
}

/**
 * A part that is not on the page takes no room and counts as 0.
 */
const widthOfPart = (chrome: string): number =>
  document.querySelector<HTMLElement>(`[data-chrome="${chrome}"]`)?.offsetWidth ?? 0;

function measureBottomClusters(
  withHistory: boolean,
  isPhone: boolean,
  order: readonly ChromeLayout[],
  statusRoom: number,
): BottomFit {
  const sheet = getComputedStyle(document.documentElement);
  // "36px" gives 36. A missing property gives 0 and another unit gives NaN, and both lead to the
  // fallback, as does a plain 0.
  const px = (name: string, fallback: number): number =>
    Number(sheet.getPropertyValue(name).replace("px", "")) || fallback;
  // With the fallbacks, a label in a row needs 5 + 16 + 2 + 2 = 25 px beside its text, and a
  // caption 10 px.
  const metrics: ChromeMetrics = {
    row: px("--ov-chrome-row", 36),
    well: px("--ov-chrome-well", 32),
    labelInset: px("--kor-chip-gap", 5) + 2 * px("--kor-chip-pad-x", 8) + 2 + px("--kor-chip-end", 2),
    captionInset: 2 * px("--kor-chip-caption-pad-x", 5),
    gap: px("--kor-gap", 8),
    edge: px("--kor-edge", 12),
  };
  const family = getComputedStyle(document.body).fontFamily || "sans-serif";
  const measured = ({ label }: { readonly label: string }) => ({
    label: textWidth(label, px("--ov-chrome-font", 13), family),
    caption: textWidth(label, px("--ov-chrome-caption", 10.5), family),
  });
  // These must be the labels the buttons show, as the widths are computed from the text and not
  // from drawn buttons.
  const left = [...(withHistory ? [{ label: "Undo" }, { label: "Redo" }] : []), ...panelToggles()];
  const right = isPhone
    ? []
    : [...modeToggles(), ...listModeButtons().filter(({ available }) => available?.() ?? true)];

  // In a window narrower than 1100 px the assistant column is left out of the sum. Where it
  // counts, a gap is added: 300 px of assistant, a gap of 8 and a sidebar of 200 take 508 px.
  const assistant = innerWidth >= 1100 ? widthOfPart("assistant-column") : 0;
  // On a phone the sidebar lies over the rest, and "View options" stands in the place of the right cluster.
  const taken = (assistant && assistant + metrics.gap) + (isPhone ? metrics.row : widthOfPart("project-sidebar"));
  return fitChromeLayout(
    { ...metrics, width: innerWidth - taken, statusRoom: innerWidth >= 1000 ? statusRoom : 0 },
    clusterWidths(left.map(measured), withHistory ? 1 : 0, metrics),
    clusterWidths(right.map(measured), 0, metrics),
    order,
  );
}

const isSameFit = (a: BottomFit, b: BottomFit): boolean =>
  a.layout === b.layout && a.statusAbove === b.statusAbove && a.left === b.left && a.right === b.right;

/** Its longest lines, such as the size and volume of a body, need as much to stay in one piece. */
const STATUS_ROOM = 460;
/**
 * Added while the automation endpoint is enabled, which raises the room for the status from 460 to
 * 780 px.
 */
const AGENT_CHIP_ROOM = 320;
/** The surface around the buttons. */
const CLUSTER_FRAME = 4;

/** The form in which the bottom clusters fit into the window, and what tells the root's style sheet of it. */
export function useBottomLayout({ phone, labelsOn, undoInTitle }: Chrome) {
  const hasAgentChip = useSelected(automationEndpointStore, ({ enabled }) => enabled);
  // A guess that serves the first render only; the layout effect replaces it before the browser
  // paints.
  const [fit, setFit] = useState<BottomFit>({
    layout: labelsOn ? "row" : "icon",
    statusAbove: false,
    left: 240,
    right: 240,
  });
  useLayoutEffect(() => {
    const isPhone = phone !== null;
    const withLabels: readonly ChromeLayout[] = isPhone ? ["row"] : ["row", "stack"];
    // The forms in order of preference: row, stack, icon with labels; row, icon on a phone; icon
    // alone when labels are off.
    const order: readonly ChromeLayout[] = [...(labelsOn ? withLabels : []), "icon"];
    const measure = (): void => {
      const next = measureBottomClusters(
        !undoInTitle,
        isPhone,
        order,
        STATUS_ROOM + (hasAgentChip ? AGENT_CHIP_ROOM : 0),
      );
      // Returning the former object lets React skip the render, which matters as a resize calls
      // this many times.
      setFit((before) => (isSameFit(before, next) ? before : next));
    };
    measure();
    // The controller itself serves as the listener options, because they take its signal property.
    // One abort then removes both listeners.
    const listening = new AbortController();
    window.addEventListener("resize", measure, listening);
    // Text measured before a font has loaded has the widths of its substitute, so it is measured
    // again.
    if ("fonts" in document) document.fonts.addEventListener("loadingdone", measure, listening);
    const parts = new MutationObserver(measure);
    const root = document.querySelector("[data-chrome-state]");
    // Watches direct children only: parts that come or go trigger a measurement, changes deeper
    // inside them don't.
    if (root) parts.observe(root, { childList: true });
    // Buttons are larger for fingers.
    parts.observe(document.documentElement, { attributeFilter: ["data-ov-touch"] });
    return () => {
      listening.abort();
      parts.disconnect();
    };
  }, [phone, labelsOn, undoInTitle, hasAgentChip]);

  // The frame is added here and not in the fit, so a cluster of 240 px is given to the style sheet
  // as 244px.
  const style: CSSProperties & Record<`--kor-${string}`, string> = {
    "--kor-bottom-left-w": `${fit.left + CLUSTER_FRAME}px`,
    "--kor-bottom-right-w": `${fit.right + CLUSTER_FRAME}px`,
  };
  const attributes = { "data-kor-bottom": fit.layout, "data-kor-status": fit.statusAbove ? "above" : "row", style };
  return { layout: fit.layout, attributes };
}
