import type { JointKind, ResolvedAxis } from "#foundation/model/assembly/assembly-document.ts";
import type { AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { resolveJointAxis, type RestGeometry } from "#foundation/model/assembly/axes/resolve-axis.ts";
import type { NewJoint } from "#foundation/model/assembly/edits/joints.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

export interface JointPick {
  readonly kind: "face" | "edge";
  readonly bodyId: string;
  readonly key: string;
}

/** The model at rest. */
export interface ProposalContext {
  readonly scene: AssemblyScene;
  readonly evaluation: RestGeometry;
  readonly features: readonly FeatureRecord[];
}

export interface JointProposal extends NewJoint {
  /** The other kinds that the geometry allows. */
  readonly alternatives: readonly JointKind[];
  /** One sentence for the user. */
  readonly reason: string;
}

/** What is proposed, before the two parts are named. */
export type ProposedMotion = Omit<JointProposal, "parent" | "child">;

export interface ProposalProblem {
  readonly problem: string;
}

export const NOT_COMPONENTS: ProposalProblem = { problem: "Both parts must be components (Make Component)" };

/** The live axis that the joint would have. */
export const proposalAxis = (
  proposal: Pick<NewJoint, "axis" | "lastAxis">,
  evaluation: RestGeometry,
): ResolvedAxis | null => resolveJointAxis(proposal, evaluation);
