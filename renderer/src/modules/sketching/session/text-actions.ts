/*
 * Turns what was typed into the text tool into an outline and commits it to the sketch. Both ways
 * in, the explicit commit and the one for text left standing, queue the same `writeText`, which
 * checks the tool, lays the text out in its font and hands the edit to `commitEdit`. Layout may
 * have to wait for a font, so it can fail late; the reason then comes back as a string and is
 * shown as the notice. Opening an existing text only swaps the tool and changes nothing in the
 * sketch.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";
import { isSeenMirrored } from "#foundation/model/references/viewing-side.ts";
import { mirroredOutline } from "#foundation/model/sketch/outline-path.ts";
import { MIN_SKETCH_SIZE } from "#foundation/sketch-edit/shapes/smallest-size.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";
import type { TextLayout } from "#foundation/sketch-edit/text-layout.ts";

import { layoutSketchText, loadedSketchFont, loadSketchFont } from "../fonts/load-font.ts";
import { toolHasPendingInput } from "../tools/sketch-tools.ts";
import { isTextTyped, textEdit, textTool, toolEditing, type TextTool } from "../tools/text-tool.ts";

import { commitEdit } from "./commit-edit.ts";
import type { Editing, SessionRuntime } from "./session-runtime.ts";
import type { SketchSession } from "./sketch-session.ts";

/** The preview of a text is drawn again once its font is there. That one can't be had is told when it is placed. */
export function warmFont(editing: Editing): void {
  const wanted = editing.session?.tool;
  // A font that is already loaded needs no second drawing.
  if (wanted?.kind !== "text" || loadedSketchFont(wanted.font)) return;
  // Another tool may be running by the time the font arrives, so the kind is checked again. The
  // copy holds the same values but is a new object, which is what makes the change visible to
  // whoever compares tools by reference.
  loadSketchFont(wanted.font).then(
    () => editing.change(({ tool }) => (tool.kind === "text" ? { tool: { ...tool } } : {})),
    () => {},
  );
}

export function textActions(runtime: SessionRuntime) {
  return {
    editText: (id: string): void =>
      runtime.editing.inTurn(({ sketch }) => {
        const entity = sketchIndex(sketch).entities.get(id);
        // An id that is gone or belongs to something other than a text is ignored.
        if (entity?.kind !== "text") return;
        runtime.editing.change({ tool: toolEditing(entity), selection: [id], notice: null });
        warmFont(runtime.editing);
      }),

    /** Places the text of the text tool, or replaces the one that it has opened. */
    commitText: async (): Promise<boolean> => {
      const { editing } = runtime;
      // Anything but a plain true from the queue counts as not placed.
      return (await editing.queue((session) => writeText(editing, session))) === true;
    },
  };
}

/** Who goes on to something else without pressing Enter first still wants the text that stands there. */
export async function writeTypedText(editing: Editing): Promise<void> {
  // This look only decides whether to queue at all. `writeText` reads the tool again from the
  // session it is given.
  const tool = editing.session?.tool;
  if (tool?.kind === "text" && isTextTyped(tool)) await editing.queue((session) => writeText(editing, session));
}

async function writeText(editing: Editing, session: SketchSession): Promise<boolean> {
  const { sketch, tool, construction } = session;
  if (tool.kind !== "text") return false;
  // A run of line breaks and tabs becomes one space: "A", a line break, a tab and "B" are written
  // as "A B".
  const written = { ...tool, text: tool.text.replaceAll(/[\r\n\t]+/g, " ") };
  const layout = await layOut(written);
  // The tool stays as it is, so the user can correct the input and try again.
  if (typeof layout === "string") {
    editing.change({ notice: layout });
    return false;
  }
  // Seen from its mirrored side the plane would show the letters reversed, so the outline is
  // mirrored beforehand to read the right way round.
  const outline = isSeenMirrored(session) ? mirroredOutline(layout.outline) : layout.outline;
  const edit = textEdit(sketch, written, outline, construction);
  if (!edit) return false;
  const { height, angle, font, align } = tool;
  // The next text starts without content or position but keeps the look of this one. Characters
  // the font lacks don't stop the commit; they are named in the notice.
  return commitEdit(editing, edit, {
    tool: { ...textTool.start([]), height, angle, font, align },
    notice: layout.missing.length > 0 ? `Not in the font: ${layout.missing.join(" ")} (drawn as boxes).` : null,
  });
}

/** The outline, or why there is none. */
async function layOut(tool: TextTool): Promise<TextLayout | string> {
  // The first check that fails gives the message, and the font is not asked for until all three
  // have passed.
  if (tool.text.trim() === "") return "Type some text first.";
  if (tool.height < MIN_SKETCH_SIZE) return "The text height must be at least 0.1 mm.";
  if (!toolHasPendingInput(tool)) return "Click where the text starts first.";
  try {
    // The await has to stay inside the try: a bare returned promise would reject outside it, and
    // the message would be lost.
    return await layoutSketchText(tool.font, tool.text, tool.align);
  } catch (error) {
    return `The font could not be loaded: ${errorText(error)}`;
  }
}
