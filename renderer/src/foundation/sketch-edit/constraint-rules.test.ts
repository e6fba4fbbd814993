/*
 * Checks which constraints a selection of ids yields for a given kind, and which reason comes back
 * when it yields none. One sketch with points, curves of every kind and a text serves the rows of
 * both tables. The rows name ids as the composer numbers them, so the order in which `everyKind`
 * adds things is part of the tables. The last test adds locks of its own to a composer started
 * from that sketch.
 */
import { describe, expect, it } from "vitest";

import { EMPTY_SKETCH, type ConstraintKind, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { SketchComposer } from "./composer.ts";
import { applyConstraintRules } from "./constraint-rules.ts";

/**
 * Points p1 to p9, lines l1 (p1 p2), l2 (p2 p3) and l3 (p4 p5), circles c1 (p1) and c2 (p6), an arc a1 (p1, p3 to p7),
 * an ellipse e1, an elliptic arc ea1, a free fit spline s1 (p3 p4), one with handles s2 (p3 p4), a control spline s3
 * (p5 p8 p9) and a text t1.
 */
function everyKind(): Sketch {
  const composer = new SketchComposer(EMPTY_SKETCH);
  // The ids p1 to p9 follow from this order, and since the points lie on the parabola y = x², no
  // three of them are in line.
  for (let n = 1; n <= 9; n++) composer.addPoint([n, n * n]);
  composer.addLine("p1", "p2");
  composer.addLine("p2", "p3");
  composer.addLine("p4", "p5");
  composer.addCircle("p1", 1);
  composer.addCircle("p6", 1);
  composer.addArc("p1", "p3", "p7");
  composer.add({ id: "e1", kind: "ellipse", center: "p1", major: "p2", minor: "p3" });
  composer.add({ id: "ea1", kind: "ellipticArc", center: "p1", major: "p2", minor: "p3", start: "p2", end: "p3" });
  composer.add({ id: "s1", kind: "spline", mode: "fit", points: ["p3", "p4"] });
  // Only the p3 end has a handle, so l2, which ends in p3, can be tangent to this spline, while
  // l3, which starts in p4, can't.
  composer.add({ id: "s2", kind: "spline", mode: "fit", points: ["p3", "p4"], handles: ["p8", null] });
  composer.add({ id: "s3", kind: "spline", mode: "control", points: ["p5", "p8", "p9"] });
  composer.add({ id: "t1", kind: "text", anchor: "p9", text: "a", font: "inter", outline: "", height: 5, angle: 0 });
  return composer.data;
}

const sketch = everyKind();
/**
 * Written out again, not imported, so that a changed wording in the rules fails here.
 */
const TANGENT = "Select a circle or arc and another curve, or a spline and a curve sharing its end.";

describe("what a selection asks for", () => {
  // Ids that name no entity, such as k7, drop out. Pairs keep the order of selection, but
  // midpoint, symmetric and pointOnObject put the points first.
  it.each<[kind: ConstraintKind, selection: string, refs: string]>([
    ["coincident", "p2 p1", "p2 p1"],
    ["coincident", "p1 k7 p2 origin", "p1 p2"],
    ["horizontal", "l1 l2 l3", "l1, l2, l3"],
    ["vertical", "p1 p2", "p1 p2"],
    ["parallel", "l2 l1", "l2 l1"],
    ["perpendicular", "l1 l3", "l1 l3"],
    ["tangent", "l1 c1", "l1 c1"],
    ["tangent", "a1 c1", "a1 c1"],
    ["tangent", "e1 l1", "e1 l1"],
    ["tangent", "l2 s2", "l2 s2"],
    ["tangent", "s3 l3", "s3 l3"],
    ["equal", "c1 a1 c2", "c1 a1, c1 c2"],
    ["equal", "l1 l2", "l1 l2"],
    ["midpoint", "l1 p3", "p3 l1"],
    ["symmetric", "l1 p3 p4", "p3 p4 l1"],
    ["symmetric", "p3 p4 p5", "p3 p4 p5"],
    ["concentric", "c1 ea1", "c1 ea1"],
    ["pointOnObject", "e1 p4", "p4 e1"],
    ["fixed", "l1 l2", "p1, p2, p3"],
    ["fixed", "c1 p1 c2", "c1, c2"],
    ["fixed", "t1", "p9"],
  ])("%s on %s", (kind, selection, refs) => {
    // A comma parts constraints, a space the refs of one: "c1 a1, c1 c2" stands for the two
    // constraints [c1, a1] and [c1, c2].
    const constraints = refs.split(", ").map((each) => ({ kind, refs: each.split(" ") }));
    expect(applyConstraintRules(sketch, kind, selection.split(" "))).toEqual({ ok: true, constraints });
  });
});

describe("why a selection can't be constrained", () => {
  // Near misses matter most here: c1 p1 has two items but one curve, and l1 ea1 fails because a
  // line may touch a whole ellipse but not an elliptic arc.
  it.each<[kind: ConstraintKind, selection: string, reason: string]>([
    ["coincident", "p1 l1", "Select two points."],
    ["horizontal", "l1 p3", "Select lines or two points."],
    ["vertical", "", "Select lines or two points."],
    ["parallel", "l1 l2 l3", "Select two lines."],
    ["tangent", "l1 l2", TANGENT],
    ["tangent", "a1 e1", TANGENT],
    ["tangent", "l1 ea1", TANGENT],
    ["tangent", "c1 p1", TANGENT],
    ["tangent", "s2 c1", "A spline can be tangent to a line, arc or spline sharing its end point."],
    ["tangent", "s2 l1", "The spline and the curve must share an end point (make them coincident first)."],
    ["tangent", "l2 s1", "This spline end has no tangent handle."],
    ["tangent", "l3 s2", "This spline end has no tangent handle."],
    ["equal", "l1 c1", "Select two or more lines, or two or more circles/arcs."],
    ["equal", "l1", "Select two or more lines, or two or more circles/arcs."],
    ["midpoint", "p1 c1", "Select a point and a line."],
    ["symmetric", "p1 l1 l2", "Select two points and a line (or a centre point)."],
    ["concentric", "c1 l1", "Select two circles, arcs or ellipses."],
    ["pointOnObject", "p1 s1", "Points can be placed on lines, circles, arcs and ellipses."],
    ["pointOnObject", "p1 p2", "Select a point and a curve."],
    ["coincident", "p1 t1", "Constrain the text by its anchor point."],
    ["translate", "p1 p2", "Created by the sketch Pattern tool."],
    ["fixed", "k1", "Select geometry to lock."],
  ])("%s on %s", (kind, selection, reason) => {
    expect(applyConstraintRules(sketch, kind, selection.split(" "))).toEqual({ ok: false, reason });
  });

  it("locks nothing twice, whether the curve or its points were locked", () => {
    const composer = new SketchComposer(sketch);
    composer.constrain("fixed", ["l1"]);
    composer.constrain("fixed", ["p6"]);
    // The lock on l1 covers p1 and p2, which accounts for p2 and l1; c1 is skipped by its centre
    // p1 and c2 by its centre p6, so no request is left.
    const answer = applyConstraintRules(composer.data, "fixed", ["p2", "c1", "c2", "l1"]);
    expect(answer).toEqual({ ok: false, reason: "The selection is already locked." });
  });
});
