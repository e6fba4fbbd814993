/*
 * Shows the project name as a heading button that swaps to a rename field when clicked. The name
 * comes from documentStore and the unsaved mark from projectFileStore. Because the swap unmounts
 * the button, the component remembers how renaming began and gives a keyboard user the focus back.
 */
import { useLayoutEffect, useRef, useState, type ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { RenameField } from "#interface/kit/fields/rename-field.tsx";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { projectFileStore } from "#interface/project-file/project-file-store.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

/** The project's name; a click renames it. */
export function ProjectName(): ReactNode {
  const name = useSelected(documentStore, (state) => state.projectName);
  const isChanged = useSelected(projectFileStore, (state) => state.dirty);
  const [isRenaming, setRenaming] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  // A ref, as it is read only in the effect and must survive the renders in between without
  // causing one.
  const cameByKeyboard = useRef(false);
  useLayoutEffect(() => {
    // Nothing happens on first mount, as the ref is still false. After a rename, focus returns
    // only if it fell to the body, so a user who has moved to another control isn't pulled back.
    if (!isRenaming && cameByKeyboard.current && document.activeElement === document.body) button.current?.focus();
  }, [isRenaming]);

  if (isRenaming) {
    return (
      <div className="kor-project-rename">
        <RenameField
          name={name}
          ariaLabel="Project name"
          onRename={(given) => documentStore.getState().setProjectName(given)}
          onClose={() => setRenaming(false)}
        />
      </div>
    );
  }
  return (
    <Tooltip
      content={isChanged ? "Unsaved changes — click to rename the project" : "Click to rename the project"}
      contents
    >
      <h1 data-project-name="">
        <Button
          ref={button}
          variant="quiet"
          onClick={({ detail }) => {
            // A click made with Enter or Space has a detail of 0, while a pointer click counts
            // from 1.
            cameByKeyboard.current = detail === 0;
            setRenaming(true);
          }}
        >
          <span className="ov-truncate">{name}</span>
          {isChanged && " •"}
        </Button>
      </h1>
    </Tooltip>
  );
}
