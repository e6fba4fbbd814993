import { registerKernelModule, type KernelModule } from "../rebuild/evaluator-registry.ts";

import { evaluateEmboss } from "./emboss/evaluate-emboss.ts";
import { evaluateHole } from "./hole/evaluate-hole.ts";
import { evaluateFastener } from "./maker/fastener.ts";
import { evaluateGear } from "./maker/gear.ts";
import { evaluateGrommet } from "./maker/grommet.ts";
import { evaluateKnob } from "./maker/knob.ts";
import { evaluateLivingHinge } from "./maker/living-hinge.ts";
import { evaluatePinHinge } from "./maker/pin-hinge.ts";
import { evaluatePartPocket } from "./maker/pocket.ts";
import { evaluateScrewOn } from "./maker/screw-on/evaluate-screw-on.ts";
import { evaluateSnapFit } from "./maker/snap-fit.ts";
import { evaluateThread } from "./maker/thread/evaluate-thread.ts";
import { evaluateRib } from "./rib.ts";
import { evaluateThicken } from "./thicken.ts";

const modeling: KernelModule = {
  id: "modeling",
  featureEvaluators: {
    hole: evaluateHole,
    emboss: evaluateEmboss,
    rib: evaluateRib,
    thicken: evaluateThicken,
  },
};

const construction: KernelModule = {
  id: "construction",
  featureEvaluators: {},
};

const maker: KernelModule = {
  id: "maker",
  featureEvaluators: {
    thread: evaluateThread,
    gear: evaluateGear,
    knob: evaluateKnob,
    pinHinge: evaluatePinHinge,
    livingHinge: evaluateLivingHinge,
    snapFit: evaluateSnapFit,
    grommet: evaluateGrommet,
    fastener: evaluateFastener,
    partPocket: evaluatePartPocket,
    screwOn: evaluateScrewOn,
  },
};

const assembly: KernelModule = {
  id: "assembly",
  featureEvaluators: {},
};

const recognition: KernelModule = {
  id: "recognition",
  featureEvaluators: {},
};

/** Gives the kernel of this thread the evaluators of all modules; a second call changes nothing. */
export function registerKernelModules(): void {
  for (const module of [modeling, construction, maker, assembly, recognition]) registerKernelModule(module);
}
