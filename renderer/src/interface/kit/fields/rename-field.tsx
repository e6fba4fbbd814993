import { useLayoutEffect, useRef, type ReactNode } from "react";

import { keepToItself } from "../layers/overlay-layer.tsx";
import { useCloseWithProject } from "../layers/use-close-with-project.ts";

import { TextField } from "./field.tsx";
import { useTextEntry } from "./text-entry.ts";

interface RenameFieldProps {
  readonly name: string;
  readonly ariaLabel: string;
  readonly placeholder?: string;
  readonly maxLength?: number;
  /** Gets a trimmed name that is neither empty nor the old one. */
  readonly onRename: (name: string) => void;
  /** After Enter or Escape, and when the field is left. */
  readonly onClose: () => void;
}

/** Takes the place of a name while it is edited, with the name selected. */
export function RenameField({
  name,
  ariaLabel,
  placeholder,
  maxLength,
  onRename,
  onClose,
}: RenameFieldProps): ReactNode {
  const field = useRef<HTMLInputElement>(null);
  const before = useRef<Element>(null);
  useLayoutEffect(() => {
    // A menu that has led here is gone by now, and has passed the focus on.
    before.current = document.activeElement;
    field.current?.focus();
  }, []);
  const leave = (): void => {
    field.current?.blur();
    // Who was writing goes on writing: with the focus nowhere, each letter would be a shortcut.
    if (before.current instanceof HTMLTextAreaElement && before.current.isConnected) before.current.focus();
  };
  useCloseWithProject(onClose);
  const { input } = useTextEntry({
    text: name,
    selectOnFocus: true,
    commit(typed) {
      const given = typed.trim();
      if (given !== "" && given !== name) onRename(given);
      return undefined;
    },
    onEnter: leave,
    onRevert: leave,
  });
  return (
    <TextField
      ref={field}
      aria-label={ariaLabel}
      placeholder={placeholder}
      maxLength={maxLength}
      {...input}
      onBlur={(event) => {
        input.onBlur(event);
        onClose();
      }}
      onKeyDown={(event) => {
        event.stopPropagation();
        input.onKeyDown(event);
      }}
      onClick={keepToItself}
      onDoubleClick={keepToItself}
    />
  );
}
