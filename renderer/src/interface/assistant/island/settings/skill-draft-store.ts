import { createStore } from "#store/observable.ts";

export interface SkillDraft {
  /** None for a new skill. */
  readonly previousId?: string;
  readonly text: string;
}

/** The skill that is being written. The dialog may close meanwhile, as when an agent asks the user to pick something. */
export const skillDraftStore = createStore<{ readonly draft: SkillDraft | null }>(() => ({ draft: null }));
