/*
 * Edits the text of one project skill and checks it at each change. The text lives in
 * `skillDraftStore`, not in the component, so it outlasts the editor being unmounted: typing
 * writes to the store, and the new draft returns as a prop. Problems are worked out anew on each
 * render and block saving; a save that goes through hands the skill to `onClose`.
 */
import { useLayoutEffect, useRef, useState, type ReactNode } from "react";

import { errorText } from "#foundation/basics/text/error-text.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { useFreeTextEscape } from "#interface/kit/layers/escape-chain.ts";
import { useSelected } from "#store/use-selected.ts";

import { isBuiltInSkill } from "../../skills/built-in-skills.ts";
import { parseSkill } from "../../skills/parse-skill.ts";
import { projectSkillActions, projectSkillStore } from "../../skills/project-skills.ts";
import type { Skill } from "../../skills/skill.ts";

import { skillDraftStore, type SkillDraft } from "./skill-draft-store.ts";

interface SkillEditorProps {
  readonly draft: SkillDraft;
  /** With the skill that was saved. */
  readonly onClose: (saved?: Skill) => void;
}

/**
 * Stops at the first kind of problem, since the id can be read only from text that parses. When
 * editing `my-skill`, keeping that id is fine, while changing it to the id of another project
 * skill is refused. For a new skill `previousId` is undefined, so each id in the project counts as
 * taken.
 */
function problemsOf(text: string, previousId: string | undefined, skills: readonly Skill[]): readonly string[] {
  const parsed = parseSkill(text, "project");
  if (!parsed.ok) return parsed.errors;
  const { id } = parsed.skill;
  if (isBuiltInSkill(id)) return [`"${id}" is a built-in skill; choose another id.`];
  const isTaken = id !== previousId && skills.some((skill) => skill.id === id);
  return isTaken ? [`A skill "${id}" exists already.`] : [];
}

export function SkillEditor({ draft, onClose }: SkillEditorProps): ReactNode {
  const { previousId, text } = draft;
  const skills = useSelected(projectSkillStore, (state) => state.skills);
  const [saveError, setSaveError] = useState<string | null>(null);
  const field = useRef<HTMLTextAreaElement>(null);
  // The callback only takes the focus out of the field; the draft stays as it is.
  useFreeTextEscape(field, () => field.current?.blur());
  // Runs once, on mounting, before the browser paints. The browser reports `body` as the active
  // element after the focused button was removed, and that is the one case in which the field
  // takes the focus.
  useLayoutEffect(() => {
    // The button that opened it is gone; a tab that did keeps the focus for the arrow keys.
    if (document.activeElement !== document.body) return;
    field.current?.focus();
    // Before the header, typing would spoil the file.
    field.current?.setSelectionRange(field.current.value.length, field.current.value.length);
  }, []);
  const problems = problemsOf(text, previousId, skills);
  // A failed save is listed beside the problems but does not count among them, so the button stays
  // usable for another try.
  const messages = saveError === null ? problems : [...problems, saveError];
  const save = (): void => {
    try {
      // `onClose` gets the skill only if `save` did not throw. Otherwise the editor stays open
      // with the draft untouched and the error below it.
      onClose(projectSkillActions.save(text, previousId));
    } catch (error) {
      setSaveError(errorText(error));
    }
  };
  return (
    <>
      <div className="kor-chat-skill-bar">
        <strong className="ov-truncate">{previousId === undefined ? "New project skill" : `Edit ${previousId}`}</strong>
        <span className="ov-spacer" />
        <Button onClick={() => onClose()}>Cancel</Button>
        <Button variant="primary" disabled={problems.length > 0} onClick={save}>
          Save project skill
        </Button>
      </div>
      <textarea
        ref={field}
        className="kor-chat-skill-text"
        aria-label="Skill file (SKILL.md)"
        spellCheck={false}
        value={text}
        onChange={({ currentTarget }) => skillDraftStore.setState({ draft: { ...draft, text: currentTarget.value } })}
      />
      <div role="status" className={messages.length > 0 ? "ov-error-text" : "ov-hint"}>
        {messages.length === 0
          ? "Valid. Saved with the project (Save the project to keep it)."
          : messages.map((message) => <div key={message}>{message}</div>)}
      </div>
    </>
  );
}
