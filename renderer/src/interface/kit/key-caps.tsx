import type { ComponentProps, ReactNode } from "react";

import "./key-caps.css";

/** "Ctrl++" is two keys. */
const keysOf = (shortcut: string): string[] => shortcut.match(/[^+]+|(?<=^|\+)\+/gu) ?? [];

/** A shortcut such as "Ctrl+Shift+Z", with a cap for each key. */
export const KeyCaps = ({ shortcut, ...caps }: ComponentProps<"span"> & { readonly shortcut: string }): ReactNode => (
  <span className="ov-key-caps" role="img" aria-label={shortcut} {...caps}>
    {keysOf(shortcut).map((key) => (
      <kbd key={key}>{key}</kbd>
    ))}
  </span>
);
