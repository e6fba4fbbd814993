/*
 * Renders the card of a tool: a head with title, shortcut, progress and hint, then the option
 * rows, then whatever children the caller adds. The options come in as properties and are split at
 * each render; the advanced ones go to MoreOptions, which shows them behind a button. The card
 * keeps no state of its own: whether the fold is open comes from a store by card id, and whether
 * the card can be used depends on the edit lease.
 */
import ChevronDown from "lucide-react/icons/chevron-down";
import ChevronRight from "lucide-react/icons/chevron-right";
import X from "lucide-react/icons/x";
import type { PointerEventHandler, ReactNode, Ref } from "react";

import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { classNames } from "#interface/kit/class-names.ts";
import { blurAfterPointerClick } from "#interface/kit/focus.ts";
import { KeyCaps } from "#interface/kit/key-caps.tsx";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { Spinner } from "#interface/kit/status/spinner.tsx";
import type { ToolOption } from "#interface/ui-modules/tool-option.ts";
import { editLeaseStore } from "#store/edit-lease.ts";
import { useSelected } from "#store/use-selected.ts";

import { splitAdvancedOptions } from "./option-rows.ts";
import { toolCardMoreStore } from "./tool-card-more-store.ts";
import { ToolOptionRows } from "./tool-option-row.tsx";

import "./tool-card.css";

interface ToolCardProps {
  /** Under which its "More options" are remembered. */
  readonly cardId: string;
  readonly options: readonly ToolOption[];
  readonly title: string;
  /** The tooltip of the title. */
  readonly about?: string | undefined;
  readonly shortcut?: string | undefined;
  /**
   * Stands in the title row, after the shortcut and before the spinner.
   */
  readonly meta?: ReactNode;
  readonly busy?: boolean | undefined;
  /**
   * Labels the spinner, so it has an effect only while busy is true.
   */
  readonly busyLabel?: string;
  readonly hint?: ReactNode;
  /**
   * Smaller text after the hint; it brings up the hint line even when there is no hint.
   */
  readonly hintAside?: ReactNode;
  readonly hintTone?: "warning" | undefined;
  /**
   * Without it the card has no close button, and closeLabel and closeTip have no effect.
   */
  readonly onClose?: (() => void) | undefined;
  readonly closeLabel?: string;
  readonly closeTip?: string;
  /** A card that asks something, and ends with its own buttons, is a dialog. */
  readonly role?: "status" | "dialog";
  /** Its place in the window. A "section" only changes the view, so it stays usable while an agent works. */
  readonly chrome?: string;
  /**
   * Ends up in data-card; the cardId goes into data-tool-card, so the two can differ.
   */
  readonly card?: string;
  /**
   * Passed on as data-layout only; the order of the elements is the same for both.
   */
  readonly layout?: "rows" | "flow";
  readonly ariaLabel?: string;
  readonly className?: string;
  readonly cardRef?: Ref<HTMLDivElement>;
  readonly onPointerDown?: PointerEventHandler<HTMLDivElement>;
  /** Under the options. */
  readonly children?: ReactNode;
}

/** The one card in which every tool shows its state and its options. */
export function ToolCard({ cardRef, ...props }: ToolCardProps): ReactNode {
  const { cardId, options, title, about, shortcut, meta, busy, busyLabel = "Computing preview" } = props;
  const { hint, hintAside, hintTone, onClose, closeLabel = "Close", chrome = "card", layout = "rows" } = props;
  // While anyone holds the lease the card is inert, which keeps clicks and focus from everything
  // in it, its close button included. A card whose chrome is "section" is exempt.
  const isLeased = useSelected(editLeaseStore, ({ lease }) => lease !== null);
  // With a single advanced option, primary holds all options and advanced is empty, so no fold
  // appears.
  const { primary, advanced, changed } = splitAdvancedOptions(options);
  // React omits attributes that are undefined, so data-has-options and data-closable are present,
  // with an empty value, only when there are options or a way to close. Styles can test for their
  // presence.
  return (
    <div
      ref={cardRef}
      className={classNames("ov-surface kor-tool-card", props.className)}
      role={props.role ?? "status"}
      aria-label={props.ariaLabel}
      inert={isLeased && chrome !== "section"}
      data-chrome={chrome}
      data-card={props.card}
      data-tool-card={cardId}
      data-has-options={options.length > 0 ? "" : undefined}
      data-layout={layout}
      data-closable={onClose && ""}
      onPointerDown={props.onPointerDown}
    >
      <div className="kor-tool-card-head">
        <div className="kor-tool-card-title">
          <Tooltip content={about} contents>
            <span className="ov-truncate">{title}</span>
          </Tooltip>
          {shortcut && <KeyCaps shortcut={shortcut} aria-label={`Shortcut ${shortcut}`} />}
          {meta}
          {busy && <Spinner size="small" label={busyLabel} />}
        </div>
        {Boolean(hint || hintAside) && (
          <p className="kor-tool-card-hint" data-tone={hintTone}>
            {hint} {Boolean(hintAside) && <small>{hintAside}</small>}
          </p>
        )}
      </div>
      {onClose && (
        <IconButton
          className="kor-tool-card-close"
          icon={X}
          label={closeLabel}
          tip={props.closeTip}
          onClick={() => onClose()}
        />
      )}
      {options.length > 0 && (
        <div className="kor-tool-card-rows">
          <ToolOptionRows options={primary} />
          {advanced.length > 0 && <MoreOptions cardId={cardId} options={advanced} changed={changed} />}
        </div>
      )}
      {props.children}
    </div>
  );
}

interface MoreOptionsProps extends Pick<ToolCardProps, "cardId" | "options"> {
  /**
   * Short texts such as "Depth 10 mm", shown on the button only while the fold is closed, so that
   * changed values don't go unnoticed; once open, the rows show them.
   */
  readonly changed: readonly string[];
}

/**
 * The rows are mounted only while the fold is open. As the state hangs on the card id, cards with
 * the same id open and close together, and a card that is mounted again comes back as it was left.
 */
function MoreOptions({ cardId, options, changed }: MoreOptionsProps): ReactNode {
  // A card that was never unfolded has no entry and counts as closed.
  const isOpen = useSelected(toolCardMoreStore, ({ open }) => open[cardId] === true);
  return (
    <>
      <button
        type="button"
        data-more-options=""
        aria-expanded={isOpen}
        onClick={(event) => {
          // Stores the opposite of what this render shows, which also saves it for the next start
          // of the program.
          toolCardMoreStore.getState().setOpen(cardId, !isOpen);
          blurAfterPointerClick(event);
        }}
      >
        {isOpen ? <ChevronDown size={14} /> : <ChevronRight size={14} />}
        {isOpen ? "Fewer options" : "More options"}
        {!isOpen && changed.length > 0 && <span className="ov-truncate"> · {changed.join(" · ")}</span>}
      </button>
      {isOpen && (
        <div className="kor-tool-card-rows" role="group" aria-label="More options">
          <ToolOptionRows options={options} />
        </div>
      )}
    </>
  );
}
