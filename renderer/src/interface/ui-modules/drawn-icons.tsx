import type { ReactNode } from "react";

import type { Icon } from "./icons.ts";

const ROUND = { strokeLinecap: "round", strokeLinejoin: "round" } as const;

/** An icon that the icon set lacks, drawn in a square of 24 like all of that. */
const drawnIcon = (drawing: ReactNode): Icon =>
  function DrawnIcon({ size = 24, className = "" }) {
    return (
      <svg
        className={`lucide ${className}`}
        width={size}
        height={size}
        viewBox="0 0 24 24"
        fill="none"
        stroke="currentColor"
        {...ROUND}
        aria-hidden
      >
        {drawing}
      </svg>
    );
  };

/** The principal planes as they lie in the isometric view. */
export const PLANE_ICONS = {
  XY: drawnIcon(<path d="M2 12 12 7l10 5-10 5z" />),
  XZ: drawnIcon(<path d="M5 3l14 7v11L5 14z" />),
  YZ: drawnIcon(<path d="M5 10l14-7v11L5 21z" />),
};

export const letterIcon = (letter: string): Icon =>
  drawnIcon(
    <text x="12" y="18" textAnchor="middle" fontSize="18" fontWeight="600" fill="currentColor" stroke="none">
      {letter}
    </text>,
  );
