import type { ReactNode } from "react";

/** Marks a build made with `VITE_KORVATH_PREVIEW=1`. */
export const PreviewBadge = (): ReactNode =>
  import.meta.env.VITE_KORVATH_PREVIEW === "1" && <span className="ov-hint">Preview</span>;
