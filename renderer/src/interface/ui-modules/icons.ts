import type { ComponentType } from "react";

/** Drawn in the colour of the text around it. */
export type Icon = ComponentType<{ readonly size?: number | string; readonly className?: string }>;

/** By feature kind or by command id. */
export type Icons = Readonly<Record<string, Icon>>;

const featureIcons = new Map<string, Icon>();
const commandIcons = new Map<string, Icon>();

/** A later icon takes the place of an earlier one. */
const addTo =
  (registry: Map<string, Icon>) =>
  (icons: Icons): void => {
    for (const [key, icon] of Object.entries(icons)) registry.set(key, icon);
  };

export const registerFeatureIcons = addTo(featureIcons);
export const registerCommandIcons = addTo(commandIcons);

export const registeredFeatureIcon = (kind: string): Icon | undefined => featureIcons.get(kind);
export const registeredCommandIcon = (commandId: string): Icon | undefined => commandIcons.get(commandId);
