import type { ReactNode } from "react";

import { Button, type ButtonProps } from "../buttons/button.tsx";
import { Tooltip } from "../layers/tooltip.tsx";
import { ProgressBar } from "../status/progress-bar.tsx";
import { Spinner } from "../status/spinner.tsx";

import "./work-island.css";

interface WorkIslandProps {
  readonly title: string;
  readonly detail: ReactNode;
  /** Null while nobody knows. */
  readonly fraction: number | null;
  readonly barLabel: string;
  readonly cancelTip: string;
  readonly cancelLook?: Pick<ButtonProps, "variant" | "icon">;
  readonly onCancel: () => void;
  /** For the work of the island before it, which is then not shown. */
  readonly waiting?: boolean;
}

/** Work that takes long, among the messages of the window. */
export const WorkIsland = ({
  title,
  detail,
  fraction,
  barLabel,
  cancelTip,
  cancelLook,
  onCancel,
  waiting,
}: WorkIslandProps): ReactNode => (
  <div className="ov-surface kor-work-island" data-waiting={waiting ? "" : undefined}>
    <output className="ov-truncate">
      <span aria-hidden>
        <Spinner size="small" />
      </span>
      {title} <span>{detail}</span>
    </output>
    <Tooltip content={cancelTip} side="top" contents>
      <Button size="small" {...cancelLook} onClick={() => onCancel()}>
        Cancel
      </Button>
    </Tooltip>
    <ProgressBar bare ariaLabel={barLabel} value={fraction ?? 0} indeterminate={fraction === null} />
  </div>
);
