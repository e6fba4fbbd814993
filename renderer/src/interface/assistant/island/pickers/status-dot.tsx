/*
 * Draws the tone of a provider's status as a dot, passed to the styles as a data attribute.
 */
import type { ReactNode } from "react";

import type { ProviderStatusRow } from "../../providers/provider-status.ts";

const TONES = { ok: "success", warn: "warning", off: "muted" } as const;

export const StatusDot = ({ tone }: Pick<ProviderStatusRow, "tone">): ReactNode => (
  <span className="kor-chat-dot" data-state-tone={TONES[tone]} />
);
