import type { PlacedPoint } from "#foundation/sketch-edit/sketch-edit.ts";
import type { TextAlign } from "#foundation/sketch-edit/text-layout.ts";

import { DEFAULT_FONT_ID } from "../fonts/font-catalogue.ts";

import type { SketchToolKind } from "./sketch-tool-kind.ts";

export interface TextTool {
  readonly kind: "text";
  readonly anchor: PlacedPoint | null;
  readonly text: string;
  /** In millimetres. */
  readonly height: number;
  /** In degrees. */
  readonly angle: number;
  readonly font: string;
  readonly align: TextAlign;
  /** The text that is being changed. */
  readonly editing: string | null;
}

export const textTool: SketchToolKind<TextTool> = {
  start: () => ({
    kind: "text",
    anchor: null,
    text: "Text",
    height: 10,
    angle: 0,
    font: DEFAULT_FONT_ID,
    align: "left",
    editing: null,
  }),
  hasPendingInput: ({ anchor, editing }) => anchor !== null || editing !== null,
};
