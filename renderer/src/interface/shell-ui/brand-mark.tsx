import type { ReactNode } from "react";

import mark from "./brand-mark.svg";

/** The program's mark, as a square of that size. */
export const BrandMark = ({ size }: { readonly size: number }): ReactNode => (
  <img src={mark} width={size} height={size} alt="" data-brand-mark="" />
);
