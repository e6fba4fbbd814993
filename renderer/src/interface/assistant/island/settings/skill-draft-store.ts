import { onOtherProject } from "#store/document/on-other-project.ts";
import { createStore } from "#store/observable.ts";

export interface SkillDraft {
  /** None for a new skill. */
  readonly previousId?: string;
  readonly text: string;
}

/** The skill that is being written. The dialog may close meanwhile, as when an agent asks the user to pick something. */
export const skillDraftStore = createStore<{ readonly draft: SkillDraft | null }>(() => ({ draft: null }));

// The next project may have a skill of the same id, which it must not replace.
onOtherProject(() => skillDraftStore.setState(({ draft }) => ({ draft: draft && { text: draft.text } })));
