import { useRef, type ReactNode } from "react";

import { usePublishedMeasure } from "#interface/kit/panels/published-measure.ts";

/** The second column of a workspace mode. The panels of the dock stand right beside it. */
export function AsideColumn({ children }: { readonly children: ReactNode }): ReactNode {
  const column = useRef<HTMLDivElement>(null);
  usePublishedMeasure(column, "--kor-aside-column-w", "width");
  return (
    <div ref={column} data-chrome="aside-column" data-tooltip-side="left">
      {children}
    </div>
  );
}
