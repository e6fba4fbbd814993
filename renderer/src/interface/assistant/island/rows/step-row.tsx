/*
 * Draws one tool call of a conversation: a button line with icon, words and outcome mark, and
 * beneath it the error, pictures and detail text that belong to the call. `StepRow` hands the raw
 * row to `stepStatus`, which decides words, icon and state, and lays the answer out through
 * `StepLine` and `StepImages`. Which steps are open is not kept here: the caller passes the set of
 * open keys, and a click reports the step's id back through `onToggle`.
 */
import Box from "lucide-react/icons/box";
import Camera from "lucide-react/icons/camera";
import Check from "lucide-react/icons/check";
import ChevronRight from "lucide-react/icons/chevron-right";
import CirclePlus from "lucide-react/icons/circle-plus";
import Eye from "lucide-react/icons/eye";
import FileIcon from "lucide-react/icons/file";
import GraduationCap from "lucide-react/icons/graduation-cap";
import Pencil from "lucide-react/icons/pencil";
import Plug from "lucide-react/icons/plug";
import Printer from "lucide-react/icons/printer";
import Trash from "lucide-react/icons/trash-2";
import Undo from "lucide-react/icons/undo-2";
import X from "lucide-react/icons/x";
import type { ReactNode } from "react";

import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { Spinner } from "#interface/kit/status/spinner.tsx";
import type { Icon } from "#interface/ui-modules/icons.ts";

import type { TurnImage } from "../../runtime/assistant-state.ts";

import type { StepIcon } from "./method-labels.ts";
import type { CommandRow } from "./prepare-rows.ts";
import { stepStatus, type StepStatus } from "./step-status.ts";

export interface StepContext {
  /**
   * Keyed by step id, like `expanded`. A step without an entry is drawn as having no pictures.
   */
  readonly images: ReadonlyMap<string, readonly TurnImage[]>;
  readonly expanded: ReadonlySet<string>;
  readonly onToggle: (key: string) => void;
}

/**
 * The `Record` over `StepIcon` makes the compiler demand a glyph for each icon name, so the lookup
 * in `StepLine` needs no fallback.
 */
const ICONS: Readonly<Record<StepIcon, Icon>> = {
  add: CirclePlus,
  edit: Pencil,
  delete: Trash,
  read: Eye,
  render: Camera,
  print: Printer,
  skill: GraduationCap,
  api: Plug,
  undo: Undo,
  file: FileIcon,
  other: Box,
};

interface StepLineProps {
  readonly icon: StepIcon;
  readonly text: string;
  readonly mark: StepStatus["state"];
  /**
   * Replaces the button's content as its accessible name. Left out, the name comes from the text
   * and the mark's own label.
   */
  readonly label?: string;
  /** None without anything to show. */
  readonly expanded: boolean | undefined;
  readonly onToggle: () => void;
}

/**
 * `expanded` has three values. `undefined` means there is nothing to open: the chevron is left
 * out, the button is disabled and `aria-expanded` is not set. `false` and `true` both give a
 * working toggle, so a caller must not pass `false` for a step without details.
 */
export function StepLine({ icon, text, mark, label, expanded, onToggle }: StepLineProps): ReactNode {
  const Glyph = ICONS[icon];
  return (
    <button
      type="button"
      className={`${rightStackClasses.row} kor-chat-step`}
      aria-label={label}
      aria-expanded={expanded}
      disabled={expanded === undefined}
      onClick={onToggle}
    >
      <span className="kor-chat-chevron">{expanded !== undefined && <ChevronRight size={14} />}</span>
      <Glyph size={14} />
      <span className={rightStackClasses.rowName}>{text}</span>
      <StepMark state={mark} />
    </button>
  );
}

/**
 * The mark carries the state by shape and colour, so each of the three variants also gets a label
 * for screen readers.
 */
function StepMark({ state }: { readonly state: StepStatus["state"] }): ReactNode {
  if (state === "running") return <Spinner label="Running" size="small" />;
  return state === "failed" ? (
    <X size={14} role="img" aria-label="Failed" data-state-tone="error" />
  ) : (
    <Check size={14} role="img" aria-label="Done" data-state-tone="success" />
  );
}

/**
 * An empty list gives no element at all, so the caller can pass `[]` without leaving an empty
 * container in the layout.
 */
export function StepImages({ images }: { readonly images: readonly TurnImage[] }): ReactNode {
  if (images.length === 0) return null;
  return (
    <div className="kor-chat-images">
      {images.map(({ data, label }, index) => (
        // oxlint-disable-next-line react/no-array-index-key -- pictures are only added
        <img key={index} src={data} alt={`${label} result`} width={160} height={120} />
      ))}
    </div>
  );
}

interface StepRowProps extends StepContext {
  readonly step: CommandRow;
}

/** One call of a tool, in words; its details open below it. */
export function StepRow({ step, images, expanded, onToggle }: StepRowProps): ReactNode {
  const { id, detail } = step;
  const status = stepStatus(step);
  // Both constants are needed as such: TypeScript carries this check over to `status`, which is
  // what allows reading `status.error` below.
  const isFailed = status.state === "failed";
  // The set may hold the id of a step that has no detail, so `detail` is checked again both for
  // the line and for the `pre`. Error and pictures do not depend on this flag and show while the
  // step is closed.
  const isExpanded = expanded.has(id);
  return (
    <div>
      <StepLine
        icon={status.icon}
        text={status.text}
        mark={status.state}
        label={`${status.text}${isFailed ? " (failed)" : ""}: show details`}
        expanded={detail === undefined ? undefined : isExpanded}
        onToggle={() => onToggle(id)}
      />
      <div className="kor-chat-below">
        {isFailed && <p className="ov-error-text">{status.error}</p>}
        <StepImages images={images.get(id) ?? []} />
        {isExpanded && detail !== undefined && <pre className="kor-chat-detail">{detail}</pre>}
      </div>
    </div>
  );
}
