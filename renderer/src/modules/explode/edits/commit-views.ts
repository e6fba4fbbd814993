/*
 * Reads the exploded views from the document and writes them back. Adding, replacing and deleting
 * build a new list and pass it to one commit, which throws when the list is invalid or the
 * document refuses it.
 */
import { sameContent } from "#foundation/basics/values/same-content.ts";
import type { ExplodeView } from "#foundation/model/explode/explode-view.ts";
import { documentStore } from "#store/document/document-store.ts";

import { ExplodeEditError } from "../explode-errors.ts";

import { checkedViews } from "./view-edits.ts";

export const currentExplodeViews = (): readonly ExplodeView[] => documentStore.getState().assemblyDocument.explodeViews;

export const explodeViewById = (id: string | null): ExplodeView | null =>
  currentExplodeViews().find((view) => view.id === id) ?? null;

/** One step of undo. */
export function commitExplodeViews(views: readonly ExplodeView[]): readonly ExplodeView[] {
  // Checked before the store is touched, so an invalid list leaves the document as it was.
  const explodeViews = checkedViews(views);
  if (documentStore.getState().commitAssemblyDocument({ explodeViews })) return explodeViews;
  throw new ExplodeEditError(
    "Exploded views cannot change right now: finish the running tool, sketch or agent turn first",
    "conflict",
  );
}

/** In the place of the one with its id. Steps that are generated anew are often the same, and nothing to undo. */
export function replaceExplodeView(view: ExplodeView): ExplodeView {
  // The view must be in the list already: the map swaps it by id, keeps its place and adds
  // nothing.
  if (!sameContent(explodeViewById(view.id), view)) {
    commitExplodeViews(currentExplodeViews().map((other) => (other.id === view.id ? view : other)));
  }
  return view;
}

export function addExplodeView(view: ExplodeView): ExplodeView {
  commitExplodeViews([...currentExplodeViews(), view]);
  return view;
}

export const deleteExplodeView = ({ id }: ExplodeView): void =>
  void commitExplodeViews(currentExplodeViews().filter((view) => view.id !== id));
