/*
 * Shows the agent's waiting question in one of two forms. With candidates, each is a button and a
 * click answers at once with its index; without, the user selects in the view and confirms. Either
 * form can be skipped. All answers go through `respondPick` with the id of the pick, and nothing
 * is kept here, so the bar stays until the store's pick changes.
 */
import MousePointerClick from "lucide-react/icons/mouse-pointer-click";
import type { ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { assistantActions } from "../../runtime/assistant-actions.ts";
import type { PickCandidate, WaitingPick } from "../../runtime/assistant-state.ts";
import { assistantStore } from "../../runtime/assistant-store.ts";
import { pickLetter } from "../../runtime/picks/pick-request.ts";

import { pickStatus } from "./pick-status.ts";

/** The agent asks which part of the model is meant. */
export function PickBar(): ReactNode {
  const pick = useSelected(assistantStore, (state) => state.pick);
  if (!pick) return null;
  const { candidates = [] } = pick;
  // A missing list and an empty one are treated alike: both ask for a selection.
  return candidates.length > 0 ? <Candidates pick={pick} candidates={candidates} /> : <SelectionPick pick={pick} />;
}

const Question = ({ prompt }: Pick<WaitingPick, "prompt">): ReactNode => (
  <strong className="kor-chat-question">
    <MousePointerClick size={15} />
    {prompt}
  </strong>
);

/**
 * Shared by both forms, so that declining sends the same answer from either.
 */
const SkipButton = ({ id }: Pick<WaitingPick, "id">): ReactNode => (
  <Button onClick={() => assistantActions.respondPick(id, "skip")}>Skip</Button>
);

interface CandidatesProps {
  readonly pick: WaitingPick;
  readonly candidates: readonly PickCandidate[];
}

/**
 * A note, if there is one, becomes the main line with the name small beneath it; otherwise the
 * name stands alone. Letters can repeat in a long list, so the index is what gets sent.
 */
const Candidates = ({ pick: { id, prompt }, candidates }: CandidatesProps): ReactNode => (
  <section className="kor-chat-card" aria-label="Assistant asks which one">
    <Question prompt={prompt} />
    <p>Tap the one you mean, here or on its letter in the view.</p>
    <div className="kor-chat-list" role="group" aria-label="Candidates">
      {candidates.map(({ name, note }, index) => (
        <button
          // oxlint-disable-next-line react/no-array-index-key -- the answer is the index
          key={index}
          type="button"
          className={rightStackClasses.row}
          onClick={() => assistantActions.respondPick(id, { candidate: index })}
        >
          <span className="kor-chat-letter">{pickLetter(index)}</span>
          <span className={rightStackClasses.rowLines}>
            {note !== undefined && <strong>{note}</strong>}
            {note === undefined ? name : <small>{name}</small>}
          </span>
        </button>
      ))}
    </div>
    <footer>
      <SkipButton id={id} />
    </footer>
  </section>
);

/**
 * A component of its own, so that the document is watched just while a selection is asked for, and
 * its hooks don't stand behind a condition in `PickBar`.
 */
function SelectionPick({ pick }: { readonly pick: WaitingPick }): ReactNode {
  const selection = useSelected(documentStore, (state) => state.selection);
  const evaluation = useSelected(documentStore, (state) => state.evaluation);
  const features = useSelected(documentStore, (state) => state.features);
  // Worked out anew at each render, so the text and the button follow the selection together: too
  // few or too many items keep the button disabled. The click sends the word "use" without the
  // items.
  const { text, isEnough } = pickStatus(pick, selection, { evaluation, features });
  return (
    <section className="kor-chat-card" aria-label="Assistant asks you to pick">
      <Question prompt={pick.prompt} />
      <p role="status">{text}</p>
      <footer>
        <SkipButton id={pick.id} />
        <Button variant="primary" disabled={!isEnough} onClick={() => assistantActions.respondPick(pick.id, "use")}>
          Use selection
        </Button>
      </footer>
    </section>
  );
}
