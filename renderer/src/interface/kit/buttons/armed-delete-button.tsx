/*
 * Guards a deletion with a second click on the same icon button: the first click arms it, which
 * changes its label, tip and variant, and losing the focus or the mouse pointer disarms it.
 */
import Trash2 from "lucide-react/icons/trash-2";
import { useState, type ReactNode } from "react";

import { IconButton } from "./icon-button.tsx";

interface ArmedDeleteButtonProps {
  readonly label: string;
  readonly tip: string;
  /** After the first click. */
  readonly armedLabel?: string;
  readonly armedTip: string;
  readonly className?: string;
  readonly onDelete: () => void;
}

/** Deletes at the second click; leaving it forgets the first. */
export function ArmedDeleteButton(props: ArmedDeleteButtonProps): ReactNode {
  const { label, tip, armedLabel = label, armedTip, className, onDelete } = props;
  const [isArmed, setArmed] = useState(false);
  return (
    <IconButton
      icon={Trash2}
      label={isArmed ? armedLabel : label}
      tip={isArmed ? armedTip : tip}
      variant={isArmed ? "danger" : "quiet"}
      className={className}
      onClick={() => {
        // The new state shows only at the next render, so `isArmed` below still tells how the
        // button stood before this click.
        setArmed(!isArmed);
        if (isArmed) onDelete();
      }}
      onBlur={() => setArmed(false)}
      // A finger leaves with every tap.
      onPointerLeave={({ pointerType }) => pointerType === "mouse" && setArmed(false)}
    />
  );
}
