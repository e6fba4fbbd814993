import { useEffect } from "react";

import { onOtherProject } from "#store/document/on-other-project.ts";

/** For a dialog or a menu about the open project: another one may be opened from outside the window while it is shown. */
export function useCloseWithProject(close: () => void): void {
  useEffect(() => onOtherProject(close), [close]);
}
