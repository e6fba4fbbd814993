/*
 * Offers the reference plane of a draft as a badge, whose choice changes base and nothing else.
 */
import type { DraftBadge } from "#store/tools/draft-tool.ts";

import { planeBadge } from "../plane-choice.ts";

import type { PlaneDraft } from "./draft.ts";

export const baseBadge = (draft: PlaneDraft): DraftBadge<PlaneDraft> =>
  planeBadge<PlaneDraft>({ ariaLabel: "Reference plane", label: "Reference" }, draft.base, (base) => ({ base }));
