import type { ComponentProps, ReactNode } from "react";

import { OnlinePicture } from "../online-picture.tsx";
import { rightStackClasses } from "../panels/panel-classes.ts";

import "./picture-tile.css";

interface PictureTileProps extends Pick<ComponentProps<"button">, "aria-label" | "onClick"> {
  /** Its address; an empty box stands in for none. */
  readonly picture: string | null;
  readonly name: string;
  readonly detail: string;
  readonly warning?: string | undefined;
}

/** A row of a list that is chosen by sight. */
export const PictureTile = ({ picture, name, detail, warning, ...button }: PictureTileProps): ReactNode => (
  <button type="button" className={`${rightStackClasses.row} kor-picture-tile`} {...button}>
    <OnlinePicture src={picture} alt="" loading="lazy" fallback={<span />} />
    <span>
      <span className="ov-truncate">{name}</span>
      <small className="ov-truncate">{detail}</small>
      {warning !== undefined && <small data-state-tone="warning">{warning}</small>}
    </span>
  </button>
);
