/*
 * Joins the snap and display menus in one labelled group and publishes the group's measured width
 * as a CSS variable, so that other styles can allow for it.
 */
import { useRef, type ReactNode } from "react";

import { ChromeGroup, ChromeSeparator } from "#interface/kit/buttons/chrome-button.tsx";
import { usePublishedMeasure } from "#interface/kit/panels/published-measure.ts";

import { useMediaQuery } from "../frame/media-query.ts";

import { DisplayMenu } from "./display-menu.tsx";
import { SnapMenu } from "./snap-menu.tsx";

import "./view-controls.css";

/** Snap and Display, beside the view cube. */
export function ViewControls({ labels }: { readonly labels: boolean }): ReactNode {
  const group = useRef<HTMLDivElement>(null);
  usePublishedMeasure(group, "--kor-view-w", "width");
  // False from 1000 px on, so the grid enters the snap label only when labels are shown in a
  // narrower window.
  const isNarrow = useMediaQuery("(max-width: 999px)");
  return (
    <ChromeGroup ref={group} aria-label="View controls" data-chrome="view-controls" data-tooltip-side="bottom">
      <SnapMenu labels={labels} gridInLabel={labels && isNarrow} />
      <ChromeSeparator />
      <DisplayMenu compact labels={labels} />
    </ChromeGroup>
  );
}
