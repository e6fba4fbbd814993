import type { Room } from "#foundation/viewing/camera/bring-into-room.ts";
import { NO_COVER, type ViewCover } from "#foundation/viewing/camera/fit-camera.ts";

/** Stay while the user works, unlike cards and tools, which come and go. */
const SIDE_PANELS = '[data-chrome="dock"] > *, [data-chrome="project-sidebar"], [data-chrome="assistant-column"]';
/** Those of exploded views and of motion studies: the model moves above them. */
const PLAYERS = '[data-chrome="explode"], [data-chrome="motion"]';
/** The buttons beside what is open. */
const COLUMNS = '[data-chrome="tools-column"] > *, [data-chrome="aside-column"]';
const FOOT = `[data-chrome="bottom-left"], [data-chrome="bottom-right"], ${PLAYERS}`;
const PANELS = [
  SIDE_PANELS,
  ...[
    "card",
    "island",
    "floating",
    "section",
    "motion",
    "explode",
    "mode-island",
    "agent-lock",
    "view-controls",
    "aside-column",
    "bottom-left",
    "bottom-right",
    "status",
  ].map((part) => `[data-chrome="${part}"]`),
  '[data-chrome="tools-column"] > *',
  ".kor-cube",
  ".kor-keypad",
].join(", ");

/** Between a panel and what it must not touch. */
const MARGIN_PX = 16;
/** Beside less than this share of the view, as on a phone, the model is better seen with the panels closed. */
const LEAST_ROOM = 0.35;
/** The same for what stands at its foot. */
const HIGHEST_FOOT = 0.4;

function boxesOver(view: Element, selector: string): readonly Room[] {
  const { left: x, top: y } = view.getBoundingClientRect();
  return [...document.querySelectorAll(selector)]
    .map((panel) => panel.getBoundingClientRect())
    .filter(({ width, height }) => width > 0 && height > 0)
    .map(({ left, right, top, bottom }) => ({ left: left - x, right: right - x, top: top - y, bottom: bottom - y }));
}

/** What lies over the view, in its pixels. */
export const panelObstacleBoxes = (view: Element): readonly Room[] => boxesOver(view, PANELS);

/** With the card of the section, which stands under it. */
export function toolCardBox(view: Element): Room | undefined {
  const [card] = boxesOver(view, '[data-chrome="card"]');
  const [section] = boxesOver(view, '[data-chrome="section"]');
  return card && { ...card, bottom: Math.max(card.bottom, section?.bottom ?? 0) };
}

/** The buttons beside a running tool. */
export const toolButtonsBox = (view: Element): Room | undefined =>
  boxesOver(view, '[data-chrome="tools-column"] > *')[0];

export const sidePanelBoxes = (view: Element): readonly Room[] => boxesOver(view, SIDE_PANELS);

/** What is left of the view between its panels, the buttons of what is open, its card and the bars at the foot. */
export function freeRoomOf(view: Element): Room {
  const { clientWidth: width, clientHeight: height } = view;
  const besides = boxesOver(view, `${SIDE_PANELS}, ${COLUMNS}`);
  const isLeft = (box: Room): boolean => box.left + box.right < width;
  return {
    left: MARGIN_PX + Math.max(0, ...besides.filter(isLeft).map(({ right }) => right)),
    right: Math.min(width, ...besides.filter((box) => !isLeft(box)).map(({ left }) => left)) - MARGIN_PX,
    top: MARGIN_PX + (toolCardBox(view)?.bottom ?? 0),
    bottom: Math.min(height, ...boxesOver(view, FOOT).map(({ top }) => top)) - MARGIN_PX,
  };
}

/** How much of the view the panels at its sides and the players at its foot take away. */
export function viewCoverOf(view: Element): ViewCover {
  const { clientWidth: width, clientHeight: height } = view;
  let [left, right] = [0, 0];
  for (const box of sidePanelBoxes(view)) {
    if (box.left + box.right < width) left = Math.max(left, box.right / width);
    else right = Math.max(right, 1 - box.left / width);
  }
  const bottom = Math.max(0, ...boxesOver(view, PLAYERS).map(({ top }) => 1 - top / height));
  const sides = 1 - left - right >= LEAST_ROOM ? { left, right } : NO_COVER;
  return { ...sides, bottom: bottom <= HIGHEST_FOOT ? bottom : 0 };
}
