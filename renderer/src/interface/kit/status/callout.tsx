/*
 * Renders a message box whose tone picks both the icon and the role: an error is an alert, which
 * screen readers announce at once, a warning only a note.
 */
import CircleAlert from "lucide-react/icons/circle-alert";
import TriangleAlert from "lucide-react/icons/triangle-alert";
import type { ReactNode } from "react";

import "./callout.css";

interface CalloutProps {
  readonly tone?: "error" | "warning";
  readonly children: ReactNode;
}

/** An error or a warning that stays, under what caused it. */
export const Callout = ({ tone = "error", children }: CalloutProps): ReactNode => (
  <div className="ov-callout" role={tone === "error" ? "alert" : "note"} data-tone={tone}>
    {tone === "error" ? <CircleAlert size={14} /> : <TriangleAlert size={14} />}
    <div>{children}</div>
  </div>
);
