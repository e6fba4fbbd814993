import { toggleId } from "#foundation/basics/values/toggle-item.ts";
import type { ToolOption } from "#interface/ui-modules/tool-option.ts";

import type { SketchHit, SketchToolEvent } from "./sketch-tool-event.ts";

/** A tool that first collects the geometry that it then copies. */
interface Picking {
  readonly ids: readonly string[];
  readonly step: string;
}

/** A click takes an item or gives it back; Enter goes on to the next step once there is one. */
export function pickGeometry<State extends Picking>(tool: State, event: SketchToolEvent, next: State["step"]): State {
  if (event.type === "finish") return tool.ids.length > 0 ? { ...tool, step: next } : tool;
  return event.type === "click" && event.hit ? { ...tool, ids: toggleId(tool.ids, event.hit.id) } : tool;
}

export const withHovered = (ids: readonly string[], hover: SketchHit | null): readonly string[] =>
  hover ? [...ids, hover.id] : ids;

export const pickingRows = ({ ids, step }: Picking, text: string, onRun: () => void): readonly ToolOption[] =>
  step === "geometry"
    ? [
        { kind: "note", id: "selected", label: "Selected", text: String(ids.length) },
        { kind: "action", id: "next", label: "", text, icon: "next", primary: true, disabled: ids.length === 0, onRun },
      ]
    : [];
