import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";

import type { RegisteredTool } from "../tools/active-tool.ts";

/** How a tool changes the document when it is finished. */
export interface ToolCommitContext {
  readonly features: readonly FeatureRecord[];
  /** Appends one step; when it changes existing bodies and fails, the tool stays open and shows why. */
  readonly commitFeature: (feature: FeatureRecord, selection: readonly SelectionItem[]) => void;
  readonly commitFeatures: (features: readonly FeatureRecord[], selection?: readonly SelectionItem[]) => void;
  /** Changes the tool and leaves it open. */
  readonly update: (tool: RegisteredTool) => void;
}
