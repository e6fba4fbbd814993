import type { ComponentType } from "react";

import type { ChromeLayout } from "#interface/kit/buttons/chrome-button.tsx";
import type { UiStateName } from "#store/commands/ui-state.ts";
import { extensionRegistry } from "#view/extensions/extension-registry.ts";

/** A button of the cluster at the bottom right. */
export interface ModeButton {
  readonly id: string;
  readonly order: number;
  /** The cluster is measured with it. */
  readonly label: string;
  readonly available?: () => boolean;
  /** In which it is shown; in all, without them. */
  readonly states?: readonly UiStateName[];
  readonly component: ComponentType<{ readonly layout: ChromeLayout }>;
}

const buttons = extensionRegistry<ModeButton>("Mode button");

export const registerModeButton = buttons.register;
export const listModeButtons = buttons.all;
