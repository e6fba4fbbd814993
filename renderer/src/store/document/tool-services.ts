import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import type { RegisteredTool } from "#store/tools/active-tool.ts";

/** How a tool changes the document when it is finished. */
export interface ToolCommitContext {
  readonly features: readonly FeatureRecord[];
  /** The id and the name of a new step of this kind; the label begins the name. */
  readonly identify: (kind: string, label: string) => Pick<FeatureRecord, "id" | "name">;
  /** Appends one step; when it changes existing bodies and fails, the tool stays open and shows why. */
  readonly commitFeature: (feature: FeatureRecord, selection: readonly SelectionItem[]) => void;
  readonly commitFeatures: (features: readonly FeatureRecord[], selection?: readonly SelectionItem[]) => void;
  /** Changes the tool and leaves it open. */
  readonly update: (tool: RegisteredTool) => void;
}
