import X from "lucide-react/icons/x";
import { useRef, type ReactNode } from "react";

import type { Icon } from "#interface/ui-modules/icons.ts";

import { IconButton } from "../buttons/icon-button.tsx";
import { useEscapeWithin } from "../layers/escape-chain.ts";

import { rightStackClasses } from "./panel-classes.ts";

interface IslandProps {
  readonly icon: Icon;
  readonly title: string;
  /** Quiet text before the close button. */
  readonly status?: string | undefined;
  /** Icon buttons before the close button. */
  readonly actions?: ReactNode;
  /** Stays in place above the body. */
  readonly bar?: ReactNode;
  /** Its place in the window: beside the dock, at the foot of the view or, for a mode, at its side. */
  readonly chrome?: "island" | "mode-island";
  /** Also by Escape inside it. */
  readonly onClose: () => void;
  readonly children: ReactNode;
}

/** A panel over the view, beside the dock, for a task that belongs to one of the dock's panels. */
export function Island({
  icon: Glyph,
  title,
  status,
  actions,
  bar,
  chrome = "island",
  onClose,
  children,
}: IslandProps): ReactNode {
  const root = useRef<HTMLElement>(null);
  useEscapeWithin(root, onClose);
  return (
    <section ref={root} aria-label={title} className={rightStackClasses.root} data-chrome={chrome}>
      <div className={rightStackClasses.header}>
        <span className="kor-panel-title">
          <Glyph size={15} />
          {title}
        </span>
        <span className={rightStackClasses.headerSpacer} />
        <span className={rightStackClasses.rowDetail}>{status}</span>
        {actions}
        <IconButton icon={X} label={`Close ${title}`} onClick={onClose} />
      </div>
      {Boolean(bar) && <div className={rightStackClasses.bar}>{bar}</div>}
      <div className={rightStackClasses.body}>
        <div className={rightStackClasses.stack}>{children}</div>
      </div>
    </section>
  );
}
