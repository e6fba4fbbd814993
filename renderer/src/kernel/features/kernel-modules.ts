import { registerKernelModule, type KernelModule } from "../rebuild/evaluator-registry.ts";

import { evaluateHole } from "./hole/evaluate-hole.ts";

const modeling: KernelModule = {
  id: "modeling",
  featureEvaluators: {
    hole: evaluateHole,
  },
};

const construction: KernelModule = {
  id: "construction",
  featureEvaluators: {},
};

const maker: KernelModule = {
  id: "maker",
  featureEvaluators: {},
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
