import type { KeyboardEvent, MouseEventHandler, ReactNode } from "react";

import type { Icon } from "#interface/ui-modules/icons.ts";

import { Tooltip } from "../layers/tooltip.tsx";
import { rightStackClasses } from "../panels/panel-classes.ts";

import type { StateTone } from "./tone.ts";

import "./finding-row.css";

interface FindingRowProps {
  readonly icon: Icon;
  readonly tone: StateTone;
  readonly label: string;
  /** What the row does, where its texts don't say. */
  readonly ariaLabel?: string;
  /** Under the label. */
  readonly message?: string | undefined;
  readonly tip?: string | undefined;
  /** Struck through. */
  readonly off?: boolean;
  readonly pressed: boolean;
  /** Changes only what is shown, so it also answers while an agent works. */
  readonly onClick: MouseEventHandler;
  /** For the Delete key, which would otherwise delete what is selected in the view. */
  readonly onDelete?: () => void;
  /** Buttons at the end of the row. */
  readonly children?: ReactNode;
}

/** A result in a panel's list, which leads to its place in the model. */
export function FindingRow({ icon: Glyph, tone, label, message, tip, off, ...row }: FindingRowProps): ReactNode {
  const takeKey = (event: KeyboardEvent): void => {
    if (!row.onDelete || !["Delete", "Backspace"].includes(event.key)) return;
    event.preventDefault();
    event.stopPropagation();
    row.onDelete();
  };
  return (
    <div className={`${rightStackClasses.row} kor-finding`} data-selected={row.pressed || undefined}>
      <Tooltip content={tip} contents>
        <button
          type="button"
          aria-label={row.ariaLabel}
          aria-pressed={row.pressed}
          data-lock-free=""
          onClick={row.onClick}
          onKeyDown={takeKey}
        >
          <Glyph size={15} data-state-tone={tone} />
          <span data-off={off || undefined}>{label}</span>
          {Boolean(message) && <small>{message}</small>}
        </button>
      </Tooltip>
      {row.children}
    </div>
  );
}
