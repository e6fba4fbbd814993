/*
 * Shows a titled section whose content can be folded away. The open state lives here and starts as
 * closed, and the content is mounted only while open, so state held inside it is lost on closing.
 */
import ChevronDown from "lucide-react/icons/chevron-down";
import ChevronRight from "lucide-react/icons/chevron-right";
import { useState, type ReactNode } from "react";

import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { reveal } from "#interface/kit/reveal.ts";

interface FoldOutProps {
  readonly name: string;
  readonly title: string;
  readonly children: ReactNode;
}

/** A section that is closed at first. */
export function FoldOut({ name, title, children }: FoldOutProps): ReactNode {
  // The same function is passed as the ref at each render, so React attaches it once per opening,
  // when the content has just been mounted.
  const [isOpen, setOpen] = useState(false);
  return (
    <section aria-label={name}>
      <button
        type="button"
        className={rightStackClasses.row}
        aria-expanded={isOpen}
        data-lock-free=""
        onClick={() => setOpen(!isOpen)}
      >
        {isOpen ? <ChevronDown size={15} /> : <ChevronRight size={15} />}
        <span className={rightStackClasses.rowName}>{title}</span>
      </button>
      {isOpen && (
        <div ref={reveal} className={rightStackClasses.stack}>
          {children}
        </div>
      )}
    </section>
  );
}
