import { vecDot } from "#foundation/basics/math/vec3.ts";
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import type { Assembly, AssemblyCoupling, AssemblyJoint } from "#foundation/model/assembly/assembly-document.ts";
import type { JointAxes } from "#foundation/model/assembly/axes/resolve-axis.ts";
import { documentStore } from "#store/document/document-store.ts";

import { proposalContext } from "../join-parts.ts";
import { gearCouplingProposal, NO_MESH } from "../proposals/gear-coupling.ts";
import type { ProposalContext } from "../proposals/joint-proposal.ts";

type Gears = AssemblyCoupling["gears"];

interface KnownRatios {
  readonly gears: Gears;
  readonly axes: JointAxes["axes"];
}

/** 1 when both axes point the same way, −1 when they are opposed; 0 while one of them isn't there. */
function agreement(axes: JointAxes["axes"], a: AssemblyJoint, b: AssemblyJoint): number {
  const [first, second] = [axes.get(a.id), axes.get(b.id)];
  return first && second ? vecDot(first.direction, second.direction) : 0;
}

/** As the teeth of the coupled gears have it: the driver is named first. */
function gearsByTeeth(
  context: ProposalContext,
  { joints }: Assembly,
  gears: Gears,
  before: KnownRatios | undefined,
): Gears | null {
  const [driver, ...others] = Object.keys(gears).map((id) => joints.find((joint) => joint.id === id));
  if (!driver || others.length === 0) return null;
  // The first gear of a train may be gone: the next one keeps its ratio, since saved poses count the coupling's turns.
  const own = gears[driver.id] ?? 1;
  const now = new Map([[driver, isSameRatio(own, before?.gears[driver.id]) ? own : 1]]);
  const { axes } = context.scene.axes;
  const axesBefore = before && sameGears(gears, before.gears) ? before.axes : axes;
  for (const driven of others) {
    if (!driven) return null;
    const proposals = [...now].flatMap(([turning, turn]) => {
      const proposal = gearCouplingProposal(context, turning, driven);
      return "problem" in proposal ? [] : { misfit: proposal.misfit, ratio: turn * (proposal.gears[driven.id] ?? 1) };
    });
    // Through a wheel with a pinion, the ratio depends on what is between the gear and the driver.
    const [nearest] = proposals.toSorted((a, b) => a.misfit - b.misfit);
    if (!nearest || (proposals.length > 1 && nearest.misfit === NO_MESH)) return null;
    const { ratio } = nearest;
    // In a train, so does which way round it turns, where the gears don't mesh by themselves.
    const isReversed = agreement(axes, driver, driven) * agreement(axesBefore, driver, driven) < -0.5;
    const sense = Math.sign(gears[driven.id] ?? 1) * (isReversed ? -1 : 1);
    now.set(driven, others.length === 1 ? ratio : Math.abs(ratio) * sense);
  }
  return Object.fromEntries([...now].map(([{ id }, ratio]) => [id, ratio]));
}

const isSameRatio = (a: number, b = Infinity): boolean => Math.abs(a - b) < 1e-9;

const sameGears = (a: Gears, b: Gears): boolean =>
  Object.keys(a).length === Object.keys(b).length &&
  Object.entries(a).every(([id, ratio]) => isSameRatio(ratio, b[id]));

/** When the teeth or the axes of gears change, so do the couplings made from them, within the same step of undo. */
export function keepRatiosWithTeeth(): void {
  let known = new Map<string, KnownRatios>();
  documentStore.subscribe((state, former) => {
    const { evaluation, assemblyDocument } = state;
    if (state.documentGeneration !== former.documentGeneration) known = new Map();
    if (evaluation === former.evaluation && assemblyDocument.assembly === former.assemblyDocument.assembly) return;
    const { assembly } = assemblyDocument;
    if (assembly.couplings.length === 0) return;
    const context = proposalContext(assembly);
    const couplings = mapChanged(assembly.couplings, (coupling) => {
      const { id, gears } = coupling;
      const before = known.get(id);
      const now = gearsByTeeth(context, assembly, gears, before);
      if (!now) return coupling;
      known.set(id, { gears: now, axes: new Map([...(before?.axes ?? []), ...context.scene.axes.axes]) });
      // A ratio that was set by hand stays.
      return before && sameGears(gears, before.gears) && !sameGears(gears, now)
        ? { ...coupling, gears: now }
        : coupling;
    });
    if (couplings !== assembly.couplings) {
      documentStore.setState({ assemblyDocument: { ...assemblyDocument, assembly: { ...assembly, couplings } } });
    }
  });
}
