/*
 * Shows a problem as an alert beside a button, and leaves what a retry means to the caller's
 * callback.
 */
import type { ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";

interface RecoveryBarProps {
  readonly problem: string;
  readonly onRetry: () => void;
}

export const RecoveryBar = ({ problem, onRetry }: RecoveryBarProps): ReactNode => (
  <div className="kor-chat-bar" role="alert" data-tone="error">
    <span>{problem}</span>
    <Button size="small" onClick={onRetry}>
      Retry / resume
    </Button>
  </div>
);
