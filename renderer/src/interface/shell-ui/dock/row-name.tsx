import { useLayoutEffect, useRef, type ReactNode } from "react";

import { RenameField } from "#interface/kit/fields/rename-field.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";

interface RowNameProps {
  readonly name: string;
  readonly renaming: boolean;
  readonly onRename: (name: string) => void;
  readonly onClose: () => void;
}

/** A row's name, or the field that changes it. */
export function RowName({ name, renaming, onRename, onClose }: RowNameProps): ReactNode {
  const label = useRef<HTMLSpanElement>(null);
  const wasRenaming = useRef(false);
  // Enter and Escape leave the focus nowhere; the keyboard goes on from the row.
  useLayoutEffect(() => {
    const isLost = wasRenaming.current && document.activeElement === document.body;
    if (isLost) label.current?.closest<HTMLElement>("[data-row-key]")?.focus();
    wasRenaming.current = renaming;
  }, [renaming]);
  return renaming ? (
    <RenameField name={name} ariaLabel="Name" onRename={onRename} onClose={onClose} />
  ) : (
    <span ref={label} className={rightStackClasses.rowName}>
      {name}
    </span>
  );
}
