import { sameContent } from "#foundation/basics/values/same-content.ts";
import type { ExplodeView } from "#foundation/model/explode/explode-view.ts";

/** What a generation of steps had to say, with the view that came of it. */
export interface GenerationNotes {
  readonly texts: readonly string[];
  readonly view: ExplodeView;
}

const orderOf = ({ steps }: ExplodeView) => steps.map(({ components }) => components);

/** None once the parts leave in another order, as after undo: what was in the way then may be gone now. */
export function currentNotes(notes: GenerationNotes | null, view: ExplodeView | undefined): readonly string[] {
  const isSame = notes && view && notes.view.id === view.id && sameContent(orderOf(notes.view), orderOf(view));
  return isSame ? notes.texts : [];
}
