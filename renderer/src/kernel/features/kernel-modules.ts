/*
 * Ties the evaluators of the features to their keys, in tables grouped by module, and hands these
 * tables to the kernel's registry. Loading the code only builds the tables; nothing is registered
 * until registerKernelModules is called. The direct edit features have no table here, as their
 * module comes with a register function of its own.
 */
import { registerKernelModule, type KernelModule } from "#kernel/model/evaluator-registry.ts";

import { evaluateAlign } from "./align/evaluate-align.ts";
import { evaluateComponentInstance } from "./component-instance.ts";
import { evaluateConstructionAxis } from "./construction/axes.ts";
import { evaluateConstructionPlane } from "./construction/planes.ts";
import { registerDirectEditModule } from "./direct-edit-module.ts";
import { evaluateDraft } from "./draft.ts";
import { evaluateEmboss } from "./emboss/evaluate-emboss.ts";
import { evaluateHole } from "./hole/evaluate-hole.ts";
import { evaluateLoft } from "./loft/evaluate-loft.ts";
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
import { evaluateMirror } from "./mirror.ts";
import { evaluatePattern } from "./pattern/evaluate-pattern.ts";
import { evaluatePrimitive } from "./primitive.ts";
import { evaluateProjectEdges } from "./project-edges/evaluate-project-edges.ts";
import { evaluateReplaceBody } from "./replace-body.ts";
import { evaluateRevolve } from "./revolve/evaluate-revolve.ts";
import { evaluateRib } from "./rib.ts";
import { evaluateRotateAxis } from "./rotate-axis.ts";
import { evaluateScale } from "./scale.ts";
import { evaluateSplit } from "./split/evaluate-split.ts";
import { evaluateSweep } from "./sweep/evaluate-sweep.ts";
import { evaluateThicken } from "./thicken.ts";
import { evaluateTransform } from "./transform.ts";
import { evaluateTranslate } from "./translate.ts";

/**
 * The evaluators stay in their own files, and a key here is what ties one to its feature. A new
 * modeling feature needs its import and its entry in this table.
 */
const modeling: KernelModule = {
  id: "modeling",
  featureEvaluators: {
    mirror: evaluateMirror,
    pattern: evaluatePattern,
    split: evaluateSplit,
    transform: evaluateTransform,
    rotateAxis: evaluateRotateAxis,
    align: evaluateAlign,
    revolve: evaluateRevolve,
    sweep: evaluateSweep,
    loft: evaluateLoft,
    hole: evaluateHole,
    emboss: evaluateEmboss,
    rib: evaluateRib,
    thicken: evaluateThicken,
    draft: evaluateDraft,
    scale: evaluateScale,
    translate: evaluateTranslate,
    primitive: evaluatePrimitive,
    projectEdges: evaluateProjectEdges,
  },
};

/**
 * Planes and axes have a module of their own, so neither appears in the modeling table.
 */
const construction: KernelModule = {
  id: "construction",
  featureEvaluators: { constructionPlane: evaluateConstructionPlane, constructionAxis: evaluateConstructionAxis },
};

/** The window draws these; they change nothing of the model. */
const canvas: KernelModule = {
  id: "canvas",
  featureEvaluators: { referenceImage() {}, decal() {} },
};

/**
 * These evaluators come from the maker folder. The key partPocket is the one that differs from its
 * file, which is pocket.ts.
 */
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
  featureEvaluators: { componentInstance: evaluateComponentInstance },
};

/**
 * The id of a module and the keys in it are separate names: this one is "recognition", while its
 * only evaluator goes by replaceBody.
 */
const recognition: KernelModule = {
  id: "recognition",
  featureEvaluators: { replaceBody: evaluateReplaceBody },
};

/** Gives the kernel of this thread the evaluators of all modules; a second call changes nothing. */
export function registerKernelModules(): void {
  // The tables are registered in the order of this array, and one that is declared above but not
  // listed here would stay unregistered. The canvas module is listed too, so that its two keys
  // have evaluators even though these do nothing.
  for (const module of [modeling, construction, canvas, maker, assembly, recognition]) registerKernelModule(module);
  registerDirectEditModule();
}
