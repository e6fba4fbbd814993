import type { KernelClient } from "#kernel/client/kernel-client.ts";
import type { ApiContribution } from "#store/api/api-contribution.ts";
import type { CheckKind } from "#store/checks/check-kinds.ts";
import type { Command } from "#store/commands/command.ts";
import type { StoreSlice } from "#store/document/store-slice.ts";
import type { PickPlan } from "#store/picking/pick-plan.ts";
import type { ProjectFileSaver } from "#store/project-file/saver-registry.ts";
import type { DraftTool } from "#store/tools/draft-tool.ts";
import type { ToolDefinition } from "#store/tools/tool-registry.ts";

import type { ProjectTemplate } from "./project-templates.ts";

export interface ModuleStart {
  readonly kernel: KernelClient;
  /** Whether threads of its own may be started. */
  readonly workers: boolean;
}

/** What a feature area brings, without its user interface: it also runs where there is no window. */
export interface CoreModule {
  /** Such as "direct-edit". */
  readonly id: string;
  /** Each group with its place among all commands (`COMMAND_GROUP_ORDER`). */
  readonly commands?: readonly { readonly order: number; readonly commands: readonly Command[] }[];
  readonly api?: ApiContribution;
  readonly tools?: readonly ToolDefinition[];
  readonly draftTools?: readonly DraftTool[];
  /** What its commands collect before they start, by command. */
  readonly pickPlans?: Readonly<Record<string, PickPlan>>;
  readonly projectTemplates?: readonly ProjectTemplate[];
  readonly storeSlice?: StoreSlice;
  readonly fileFormatFields?: readonly ProjectFileSaver[];
  readonly checkKinds?: readonly CheckKind[];
  /** Whatever else it registers. */
  onInstall?(): void;
  /** Called once, when the kernel is there. */
  install?(start: ModuleStart): void;
}
