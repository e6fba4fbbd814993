import { shortDecimal } from "#foundation/basics/text/display-units.ts";
import { wheelZoomFactor } from "#foundation/viewing/input/navigation.ts";

const WHEEL_DELTA_MODES = ["px", "lines", "pages"];

/** What the browser reported of a turn of the wheel, and what the 3D view makes of it. */
export function describeWheelEvent(event: Parameters<typeof wheelZoomFactor>[0], reversed: boolean): string {
  const { deltaX, deltaY, deltaMode, ctrlKey } = event;
  const mode = WHEEL_DELTA_MODES[deltaMode] ?? `mode ${deltaMode}`;
  const turn = `${ctrlKey ? "Ctrl + " : ""}wheel ${shortDecimal(deltaY || deltaX, 2)} ${mode}`;
  const factor = wheelZoomFactor(event, reversed);
  if (factor === 1) return `${turn}: no zoom`;
  return `${turn}: zoom ${factor < 1 ? "in" : "out"} ${Math.round(Math.abs(1 - factor) * 100) || "<1"} %`;
}
