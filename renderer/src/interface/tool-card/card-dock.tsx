import { useRef, type ReactNode } from "react";

import { usePublishedMeasure } from "#interface/kit/panels/published-measure.ts";

import "./card-dock.css";

interface CardDockProps {
  /** Its place in the window: the window's styles know it by this, and `--kor-{chrome}-h` tells others its height. */
  readonly chrome: string;
  readonly children: ReactNode;
}

/** Cards one above the other at the foot of the view. */
export function CardDock({ chrome, children }: CardDockProps): ReactNode {
  const dock = useRef<HTMLDivElement>(null);
  usePublishedMeasure(dock, `--kor-${chrome}-h`, "height");
  return (
    <div ref={dock} className="kor-card-dock" data-chrome={chrome}>
      {children}
    </div>
  );
}

interface CardTimelineProps {
  /** Where marks stand, from 0 at the start to 1 at the end. */
  readonly ticks?: readonly number[];
  /** A slider, and the text beside it. */
  readonly children: ReactNode;
}

export const CardTimeline = ({ ticks, children }: CardTimelineProps): ReactNode => (
  // A card is a live region, and a time changes with every frame.
  <div className="kor-card-timeline" aria-live="off">
    <div className="kor-card-ticks" aria-hidden>
      {ticks?.map((tick) => (
        <span key={tick} style={{ left: `${100 * tick}%` }} />
      ))}
    </div>
    {children}
  </div>
);
