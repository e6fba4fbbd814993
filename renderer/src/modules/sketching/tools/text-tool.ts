/*
 * Holds the text being written with its size, angle, font and alignment, until textEdit turns it
 * into a sketch edit. A tool is pending once it has an anchor from a click or the id of an
 * existing text from toolEditing. Its step and options just change this state and return no edit.
 * The outline comes from the caller, and textEdit then either adds a new text or writes over the
 * old one.
 */
import type { Sketch, TextEntity } from "#foundation/model/sketch/sketch.ts";
import { SketchComposer } from "#foundation/sketch-edit/composer.ts";
import type { PlacedPoint, SketchEdit } from "#foundation/sketch-edit/sketch-edit.ts";
import { textAlignField, type TextAlign } from "#foundation/sketch-edit/text-layout.ts";

import { DEFAULT_FONT_ID } from "../fonts/font-catalogue.ts";

import { typedSize } from "./next-place.ts";
import type { SketchToolKind } from "./sketch-tool-kind.ts";

export interface TextTool {
  readonly kind: "text";
  /**
   * Stays null while a text is being changed, since that text keeps the anchor it has.
   */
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

/**
 * Either one is enough: a new text has an anchor and no id, a changed one an id and no anchor.
 */
const hasPendingInput = ({ anchor, editing }: TextTool): boolean => anchor !== null || editing !== null;

const FIRST_TEXT = "Text";

/** Something that the user wrote, and hasn't placed yet. */
export const isTextTyped = (tool: TextTool): boolean =>
  hasPendingInput(tool) && (tool.editing !== null || tool.text !== FIRST_TEXT);

export const textTool: SketchToolKind<TextTool> = {
  label: "Text",
  command: { id: "sketch.text", shortcut: "K", keywords: ["lettering", "label", "font", "emboss"], draws: true },
  place: "more",
  start: () => ({
    kind: "text",
    anchor: null,
    text: FIRST_TEXT,
    height: 10,
    angle: 0,
    font: DEFAULT_FONT_ID,
    align: "left",
    editing: null,
  }),
  hasPendingInput,

  step(_sketch, tool, event) {
    // Once a text is pending, further clicks leave its anchor where it is.
    if (event.type === "click") return { tool: hasPendingInput(tool) ? tool : { ...tool, anchor: event.snap } };
    // The angle is taken as it comes, zero included, while a height that typedSize doesn't give
    // leaves the old one.
    if (event.type === "value" && event.field === "angle") return { tool: { ...tool, angle: event.value } };
    const height = typedSize(event, "height");
    return { tool: height ? { ...tool, height } : tool };
  },

  // The defaults stand for "not given": a height of 0 and an angle of NaN fail their tests and
  // keep the tool's values, while an angle of 0 passes. A new anchor is ignored during editing.
  withOption: (tool, { text = tool.text, height = 0, angle = NaN, font, align = tool.align, anchor }) => ({
    ...tool,
    text,
    align,
    ...(height > 0 && { height }),
    ...(Number.isFinite(angle) && { angle }),
    ...(font && { font }),
    ...(anchor && tool.editing === null && { anchor }),
  }),

  prompt({ anchor, editing }) {
    if (editing !== null) return "Edit the text, then Update.";
    return anchor ? "Type the text, then Place." : "Click where the text goes.";
  },
  hint: () => "Drag the handles to move or turn the text. Its anchor is on the baseline.",
};

export const toolEditing = ({ id, text, height, angle, font, align }: TextEntity): TextTool => ({
  kind: "text",
  anchor: null,
  text,
  height,
  angle,
  font,
  align: align ?? "left",
  editing: id,
});

/** Places the tool's text with that outline, or puts it in place of the one being changed, unless that is gone. */
export function textEdit(
  sketch: Sketch,
  { anchor, editing, text, height, angle, font, align }: TextTool,
  outline: string,
  construction: boolean,
): SketchEdit | undefined {
  const composer = new SketchComposer(sketch);
  const written = { kind: "text", text, height, angle, font, outline, ...textAlignField(align) } as const;
  if (editing !== null) {
    const old = composer.entities.get(editing);
    // The text may have been deleted since editing began; then there is no edit.
    if (old?.kind !== "text") return undefined;
    // The old alignment is taken out first, so it can't live on if textAlignField gives none. The
    // rest, such as the id, the anchor and the construction flag, stays unless the written fields
    // replace it.
    const { align: _align, ...kept } = old;
    return composer.result([composer.add({ ...kept, ...written })]);
  }
  if (!anchor) return undefined;
  const placed = { id: composer.id("t"), anchor: composer.pointFor(anchor), ...(construction && { construction }) };
  return composer.result([composer.add({ ...placed, ...written })]);
}
