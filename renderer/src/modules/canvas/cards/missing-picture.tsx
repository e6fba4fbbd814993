/*
 * Holds the warnings that picture cards share: a full-width warning box, and the notice that a
 * step's picture is not in the image store.
 */
import type { ReactNode } from "react";

import type { PlacedPicture } from "#foundation/model/feature-kinds/canvas/placed-picture.ts";
import { historyCardClasses } from "#interface/kit/panels/panel-classes.ts";
import { Callout } from "#interface/kit/status/callout.tsx";
import { useSelected } from "#store/use-selected.ts";

import { imageStore } from "../pictures/image-store.ts";

export function MissingPicture({ step: { imageId } }: { readonly step: PlacedPicture }): ReactNode {
  // Subscribes to the presence of this one picture, so the warning goes as soon as the picture is
  // stored.
  const isThere = useSelected(imageStore, ({ images }) => images.has(imageId));
  return (
    !isThere && <CardWarning>The picture is missing from this project; the step keeps its place and size.</CardWarning>
  );
}

export const CardWarning = ({ children }: { readonly children: ReactNode }): ReactNode => (
  <div className={historyCardClasses.paramFull}>
    <Callout tone="warning">{children}</Callout>
  </div>
);
