import type { MouseEvent } from "react";

/** The second half of a double click on a folder hits what the folder shows in its place. */
export const isFirstClick = ({ detail }: MouseEvent): boolean => detail < 2;
