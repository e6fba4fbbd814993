import type { ComponentProps, ReactNode } from "react";

import { classNames } from "../class-names.ts";
import { reveal } from "../reveal.ts";

import { rightStackClasses } from "./panel-classes.ts";
import { PanelFoldButton, usePanelCollapsed } from "./panel-fold.tsx";

interface DockPanelProps extends ComponentProps<"section"> {
  /** Under which its fold is remembered. */
  readonly panelId: string;
  readonly title: string;
  /** Icon buttons at the right of the header. */
  readonly actions?: ReactNode;
}

/** A panel of the right stack. Its children are a `rightStackClasses.body`, and bars above or below that. */
export function DockPanel({ panelId, title, actions, className, children, ...section }: DockPanelProps): ReactNode {
  const isFolded = usePanelCollapsed(panelId);
  return (
    <section
      ref={reveal}
      aria-label={title}
      data-collapsed={isFolded || undefined}
      {...section}
      className={classNames(rightStackClasses.root, className)}
    >
      <div className={rightStackClasses.header}>
        <PanelFoldButton id={panelId} title={title} />
        <span className={rightStackClasses.headerSpacer} />
        {actions}
      </div>
      {!isFolded && children}
    </section>
  );
}
