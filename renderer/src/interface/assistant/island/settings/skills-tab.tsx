/*
 * Shows the built-in and project skills as a searchable list with the chosen one beside it, or the
 * editor in place of both while a draft exists. The draft in `skillDraftStore` decides between the
 * two: New and Edit set it, and closing the editor clears it. Search text and choice are local
 * state, which survives the editor because `SkillsTab` stays mounted around it. Focus is handed
 * back to the list once the editor is gone.
 */
import Pencil from "lucide-react/icons/pencil";
import Search from "lucide-react/icons/search";
import Trash from "lucide-react/icons/trash-2";
import { useLayoutEffect, useRef, useState, type ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { TextField } from "#interface/kit/fields/field.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { useSelected } from "#store/use-selected.ts";

import { builtInSkills } from "../../skills/built-in-skills.ts";
import { searchSkills } from "../../skills/find-skills.ts";
import { projectSkillActions, projectSkillStore } from "../../skills/project-skills.ts";
import { newSkillTemplate } from "../../skills/skill-template.ts";
import type { Skill } from "../../skills/skill.ts";

import { skillDraftStore, type SkillDraft } from "./skill-draft-store.ts";
import { SkillEditor } from "./skill-editor.tsx";

const setDraft = (draft: SkillDraft | null): void => skillDraftStore.setState({ draft });

/**
 * Finds a free id for the template: with `my-skill` and `my-skill-2` taken it gives `my-skill-3`.
 * The numbering starts at 2 because the plain id counts as the first.
 */
function unusedSkillId(skills: readonly Skill[]): string {
  const isFree = (id: string): boolean => skills.every((skill) => skill.id !== id);
  let id = "my-skill";
  for (let n = 2; !isFree(id); n += 1) id = `my-skill-${n}`;
  return id;
}

/** What agents are taught: the program's own skills, and those of the project. */
export function SkillsTab(): ReactNode {
  const projectSkills = useSelected(projectSkillStore, ({ skills }) => skills);
  const [search, setSearch] = useState("");
  // May name a skill that has since been deleted; the lookup of `shown` below deals with that.
  const [chosenId, setChosenId] = useState<string | null>(null);
  const draft = useSelected(skillDraftStore, (state) => state.draft);
  const isWriting = draft !== null;
  // A ref rather than state, as remembering the last value must not cause another render.
  const wasWriting = useRef(false);
  const shownRow = useRef<HTMLButtonElement>(null);
  // When the draft is cleared, the list is mounted and `shownRow` filled before this effect runs,
  // so the row can take the focus at once. The old value must be read before it is overwritten. If
  // the search hides the shown skill, the ref is empty and the focus stays where it is.
  useLayoutEffect(() => {
    // The button that closed the editor is gone, and had the focus.
    if (wasWriting.current && !isWriting && document.activeElement === document.body) shownRow.current?.focus();
    wasWriting.current = isWriting;
  }, [isWriting]);
  // This early return has to stay below the hooks, which React needs in the same order on each
  // render.
  if (draft) {
    return (
      <SkillEditor
        draft={draft}
        onClose={(saved) => {
          // Cancelling passes no skill, so the earlier choice remains. After a save the saved
          // skill is chosen, also when its id was changed in the editor.
          setDraft(null);
          if (saved) setChosenId(saved.id);
        }}
      />
    );
  }
  const all = [...builtInSkills, ...projectSkills];
  const found = searchSkills(search, all);
  // Looks in `all`, not in `found`, so a chosen skill stays in view while the search filters its
  // row out. With no choice, or one that was deleted, the first match is shown; with no match
  // either, nothing is. Ids must be unique across both lists for this and for the row keys, and
  // the editor refuses the id of a built-in skill.
  const shown = all.find(({ id }) => id === chosenId) ?? found[0];
  // The `$` before the id in the `code` element is literal text, as JSX has no template syntax
  // there: `my-skill` appears as `$my-skill`.
  return (
    <>
      <div className="kor-chat-skill-bar">
        <TextField
          icon={<Search size={14} />}
          type="search"
          aria-label="Search skills"
          placeholder="Search skills"
          value={search}
          onChange={({ currentTarget }) => setSearch(currentTarget.value)}
        />
        <Button onClick={() => setDraft({ text: newSkillTemplate(unusedSkillId(projectSkills)) })}>New skill</Button>
      </div>
      <div className="kor-chat-skills">
        <div className="kor-chat-skill-list" role="group" aria-label="Skills">
          {found.map((skill) => (
            // oxlint-disable-next-line jsx-a11y/control-has-associated-label -- its text names it
            <button
              key={skill.id}
              ref={skill === shown ? shownRow : undefined}
              type="button"
              className={rightStackClasses.row}
              data-selected={skill === shown || undefined}
              aria-current={skill === shown || undefined}
              onClick={() => setChosenId(skill.id)}
            >
              <span className={rightStackClasses.rowLines}>
                <span>
                  {skill.name}{" "}
                  <span className="kor-chat-badge">{skill.scope === "project" ? "Project" : "Built-in"}</span>
                </span>
                <code>${skill.id}</code>
                <small>{skill.description}</small>
              </span>
            </button>
          ))}
          {found.length === 0 && <p className={rightStackClasses.empty}>No skill matches.</p>}
        </div>
        {shown && (
          <SkillView key={shown.id} skill={shown} onEdit={() => setDraft({ previousId: shown.id, text: shown.text })} />
        )}
      </div>
    </>
  );
}

interface SkillViewProps {
  readonly skill: Skill;
  readonly onEdit: () => void;
}

/**
 * Edit and delete are offered for project skills alone; built-in ones are marked read-only. The
 * caller keys this view by id, so another skill gets a new `pre`, which begins at its top instead
 * of keeping the last scroll position.
 */
const SkillView = ({ skill: { id, name, version, scope, body }, onEdit }: SkillViewProps): ReactNode => (
  <section className="kor-chat-skill" aria-label={name}>
    <header>
      <div>
        <strong>{name}</strong>
        <span className="ov-hint">
          {id} · v{version} · {scope === "project" ? "saved in this project" : "read-only"}
        </span>
      </div>
      {scope === "project" && (
        <>
          <IconButton icon={Pencil} label="Edit skill" onClick={onEdit} />
          <IconButton icon={Trash} label="Delete skill" onClick={() => projectSkillActions.remove(id)} />
        </>
      )}
    </header>
    {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- it scrolls with the keys */}
    <pre tabIndex={0}>{body}</pre>
  </section>
);
