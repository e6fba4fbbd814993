import type { ReactNode } from "react";

import type { Icon } from "#interface/ui-modules/icons.ts";

import { classNames } from "../class-names.ts";
import { Tooltip } from "../layers/tooltip.tsx";

import { Button, type ButtonProps } from "./button.tsx";

interface IconButtonProps extends Omit<ButtonProps, "icon" | "children"> {
  readonly icon: Icon;
  /** Its accessible name, and its tooltip unless there is a `tip`. */
  readonly label: string;
  readonly tip?: string | undefined;
}

/** The square button of headers and rows. */
export const IconButton = ({ icon: Glyph, label, tip = label, className, ...button }: IconButtonProps): ReactNode => (
  <Tooltip content={tip} describeDisabled contents>
    <Button
      variant="quiet"
      aria-label={label}
      {...button}
      className={classNames("ov-icon-button", className)}
      icon={<Glyph size={15} />}
    />
  </Tooltip>
);
