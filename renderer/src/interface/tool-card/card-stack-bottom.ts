import type { RefObject } from "react";

import { usePublishedMeasure } from "#interface/kit/panels/published-measure.ts";

/** Tells the layout where the cards over the view end, so that the dock and chips start below them. */
export const usePublishCardStackBottom = (cards: RefObject<HTMLElement | null>, active: boolean): void =>
  usePublishedMeasure(cards, "--kor-card-b", "bottom", active);
