import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import type { Assembly, AssemblyCoupling } from "#foundation/model/assembly/assembly-document.ts";
import { documentStore } from "#store/document/document-store.ts";

import { proposalContext } from "../join-parts.ts";
import { gearCouplingProposal, NO_MESH } from "../proposals/gear-coupling.ts";
import type { ProposalContext } from "../proposals/joint-proposal.ts";

type Gears = AssemblyCoupling["gears"];

/** As the teeth of the coupled gears have it: the driver is named first. */
function gearsByTeeth(context: ProposalContext, { joints }: Assembly, gears: Gears, before: Gears = {}): Gears | null {
  const [driver, ...others] = Object.keys(gears).map((id) => joints.find((joint) => joint.id === id));
  if (!driver || others.length === 0) return null;
  // The first gear of a train may be gone: the next one keeps its ratio, since saved poses count the coupling's turns.
  const own = gears[driver.id] ?? 1;
  const now = new Map([[driver, isSameRatio(own, before[driver.id]) ? own : 1]]);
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
    now.set(driven, others.length === 1 ? ratio : Math.abs(ratio) * Math.sign(gears[driven.id] ?? 1));
  }
  return Object.fromEntries([...now].map(([{ id }, ratio]) => [id, ratio]));
}

const isSameRatio = (a: number, b = Infinity): boolean => Math.abs(a - b) < 1e-9;

const sameGears = (a: Gears, b: Gears): boolean =>
  Object.keys(a).length === Object.keys(b).length &&
  Object.entries(a).every(([id, ratio]) => isSameRatio(ratio, b[id]));

/** When the teeth of gears change, so do the couplings made from them, within the same step of undo. */
export function keepRatiosWithTeeth(): void {
  let known = new Map<string, Gears>();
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
      known.set(id, now);
      // A ratio that was set by hand stays.
      return before && sameGears(gears, before) && !sameGears(gears, now) ? { ...coupling, gears: now } : coupling;
    });
    if (couplings !== assembly.couplings) {
      documentStore.setState({ assemblyDocument: { ...assemblyDocument, assembly: { ...assembly, couplings } } });
    }
  });
}
