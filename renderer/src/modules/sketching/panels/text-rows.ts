/*
 * Builds the option rows for the text tool from its current values and the font listing. Nothing
 * is stored here: a change goes to the session store through setToolOption, and a row shows it
 * once the rows are built again from the changed tool. Submitting the text field and pressing the
 * Place or Update button end in the same commit.
 */
import { MIN_SKETCH_SIZE } from "#foundation/sketch-edit/shapes/smallest-size.ts";
import type { TextAlign } from "#foundation/sketch-edit/text-layout.ts";
import type { ToolOption } from "#interface/ui-modules/tool-option.ts";

import { sketchFontLabel } from "../fonts/installed-fonts.ts";
import { sketchSessionStore } from "../session/store.ts";
import type { TextTool } from "../tools/text-tool.ts";

import type { FontChoices } from "./use-font-choices.ts";

/** While a text is placed or changed. */
export function textRows(tool: TextTool, fonts: FontChoices): readonly ToolOption[] {
  const { setToolOption, commitText, setTool } = sketchSessionStore.getState();
  const commit = (): void => void commitText();
  return [
    {
      kind: "text",
      id: "content",
      label: "Text",
      ariaLabel: "Text content",
      value: tool.text,
      focusKey: tool.editing === null ? "place" : `edit:${tool.editing}`,
      // Text, font and alignment reach the tool as they change; height and rotation arrive through
      // onCommit instead.
      onChange: (text) => setToolOption({ text }),
      onSubmit: commit,
    },
    ...fontRows(tool.font, fonts, (font) => setToolOption({ font })),
    {
      kind: "choice",
      id: "align",
      label: "Align",
      ariaLabel: "Text alignment",
      value: tool.align,
      options: [
        { value: "left", label: "Align left (anchor at the start)", icon: "alignLeft" },
        { value: "center", label: "Align centre (anchor in the middle)", icon: "alignCenter" },
        { value: "right", label: "Align right (anchor at the end)", icon: "alignRight" },
      ],
      onChange: (align: TextAlign) => setToolOption({ align }),
    },
    {
      kind: "number",
      id: "height",
      label: "Height",
      ariaLabel: "Text height",
      value: tool.height,
      unit: "mm",
      min: MIN_SKETCH_SIZE,
      onCommit: (height) => setToolOption({ height }),
    },
    {
      kind: "number",
      id: "rotation",
      label: "Rotation",
      ariaLabel: "Text rotation",
      value: tool.angle,
      unit: "°",
      min: -360,
      max: 360,
      onCommit: (angle) => setToolOption({ angle }),
    },
    {
      kind: "action",
      id: "place",
      label: "",
      text: tool.editing === null ? "Place" : "Update",
      icon: "check",
      primary: true,
      onRun: commit,
    },
    {
      kind: "action",
      id: "cancelText",
      label: "",
      text: "Cancel",
      ariaLabel: "Cancel text",
      icon: "close",
      onRun: () => setTool("select"),
    },
  ];
}

/**
 * The font menu comes first, followed by at most one row that depends on how the listing went;
 * with state "idle" the menu stands alone.
 */
function fontRows(
  current: string,
  { fonts, state, load }: FontChoices,
  onChange: (font: string) => void,
): ToolOption[] {
  // map makes a new array, so the push below leaves the caller's font list as it was.
  const options = fonts.map(({ id, label, source }) => ({
    value: id,
    label: source === "bundled" ? `${label} (bundled)` : label,
  }));
  // Without an entry of its own, a font outside the list would leave the menu with a value that
  // matches none of its options. With fonts a and b and current c, the options become a, b and c,
  // the last marked as not installed.
  if (!fonts.some(({ id }) => id === current)) {
    options.push({ value: current, label: `${sketchFontLabel(current)} (not installed)` });
  }
  const rows: ToolOption[] = [
    {
      kind: "choice",
      id: "font",
      label: "Font",
      ariaLabel: "Text font",
      presentation: "menu",
      value: current,
      options,
      onChange,
    },
  ];
  // After a failed listing the user can start it again from here, through the load that came with
  // the fonts.
  if (state === "failed")
    rows.push({ kind: "action", id: "listFonts", label: "", text: "Show installed fonts", onRun: load });
  if (state === "loading")
    rows.push({ kind: "note", id: "fontsLoading", label: "", text: "Loading fonts…", busy: true });
  return rows;
}
