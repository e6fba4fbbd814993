import { quotedNames } from "#foundation/basics/text/quoted-names.ts";
import { openSketchStore } from "#interface/project-file/open-sketch.ts";
import { hasOpenToolChange } from "#interface/project-file/open-tool-change.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { notify } from "#store/notices.ts";

/** Warns when the file isn't yet the part that the user has in mind. */
export function notifyExported(text: string, missing = missingInFile(documentStore.getState(), "export")): void {
  notify([text, ...missing].join(" "), missing.length > 0 ? "warning" : "info");
}

/** Sentences on what a file of this model lacks; `again` is what to do once that is mended. */
export const missingInFile = (state: DocumentState, again: "export" | "slice"): readonly string[] => [
  ...failingSteps(state),
  ...openChange(state, again),
];

function failingSteps({ features, evaluation: { errors } }: DocumentState): readonly string[] {
  const names = features.filter(({ id }) => id in errors).map(({ name }) => name);
  return names.length > 0 ? [`It lacks what fails in the History: ${quotedNames(names)}.`] : [];
}

/** Files hold the model without what a running tool or an open sketch would make of it, though both are shown. */
function openChange(state: DocumentState, again: string): readonly string[] {
  const { step } = openSketchStore.getState();
  // Nothing is made of a new sketch yet.
  const isSketchChanged = step !== null && state.features.some(({ id }) => id === step.id);
  if (!isSketchChanged && !hasOpenToolChange(state)) return [];
  const button = isSketchChanged ? "Finish" : "Done";
  return [`It lacks the change that is still open: choose ${button}, then ${again} again.`];
}
