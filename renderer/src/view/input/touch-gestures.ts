import { toDegrees, wrapDegrees } from "#foundation/basics/math/angles.ts";

import { ReleaseVelocity } from "./release-velocity.ts";
import type { TouchGesture, Velocity } from "./touch-gesture.ts";

/** A finger on the view: its place in pixels and the time in milliseconds. */
export interface TouchContact {
  readonly id: number;
  readonly x: number;
  readonly y: number;
  readonly t: number;
}

/** How far a finger may move before it drags. */
const SLOP_PX = 10;
const LONG_PRESS_MS = 500;
const DOUBLE_TAP_MS = 400;
const DOUBLE_TAP_SLOP_PX = 30;
const TWO_FINGER_TAP_MS = 300;
const THREE_FINGER_TAP_MS = 450;
const SWIPE_PX = 60;

interface Finger {
  readonly x: number;
  readonly y: number;
  readonly startX: number;
  readonly startY: number;
}

/** Two fingers: the middle between them, their distance and their angle in degrees, anticlockwise. */
interface Spread {
  readonly cx: number;
  readonly cy: number;
  readonly distance: number;
  readonly angle: number;
}

type Phase =
  | { readonly kind: "idle" }
  | {
      readonly kind: "one";
      readonly id: number;
      readonly startT: number;
      /** "held" after a long press. */
      readonly mode: "pending" | "orbit" | "held" | "box";
      readonly secondTap: boolean;
    }
  | {
      readonly kind: "several";
      readonly startT: number;
      /** The most that were down at once. */
      readonly fingers: number;
      /** The last spread of a transform; null until the fingers have moved. */
      readonly spread: Spread | null;
      /** Up to the threshold in degrees, from which on the view rolls. */
      readonly twist: number;
      readonly rolling: boolean;
    }
  /** The gesture is over, but fingers are still down. */
  | { readonly kind: "done" };

const IDLE: Phase = { kind: "idle" };
const DONE: Phase = { kind: "done" };
const AT_REST: Velocity = { vx: 0, vy: 0 };

/** Tells what the fingers on the view do. Each call answers the gestures that it completed or continued, in order. */
export class TouchGestures {
  /** In the order in which they came down. */
  readonly #fingers = new Map<number, Finger>();
  readonly #velocity = new ReleaseVelocity();
  #phase = IDLE;
  #lastTap: TouchContact | null = null;
  #twistThreshold: number;

  constructor(twistThresholdDegrees = 12) {
    this.#twistThreshold = twistThresholdDegrees;
  }

  /** How far two fingers turn before the view rolls with them; `Infinity` keeps it level. */
  setTwistThreshold(degrees: number): void {
    this.#twistThreshold = degrees;
  }

  get isActive(): boolean {
    return this.#fingers.size > 0;
  }

  down(contact: TouchContact): readonly TouchGesture[] {
    const { id, x, y, t } = contact;
    this.#fingers.set(id, { x, y, startX: x, startY: y });
    const phase = this.#phase;
    if (phase.kind === "idle") {
      const last = this.#lastTap;
      const secondTap =
        last !== null && t - last.t <= DOUBLE_TAP_MS && Math.hypot(x - last.x, y - last.y) <= DOUBLE_TAP_SLOP_PX;
      this.#phase = { kind: "one", id, startT: t, mode: "pending", secondTap };
      this.#velocity.restart(contact);
      return [];
    }
    if (phase.kind === "several") {
      // The new finger must not make the view jump.
      const spread = phase.spread && this.#spread();
      this.#phase = { ...phase, fingers: Math.max(phase.fingers, this.#fingers.size), spread };
      return [];
    }
    if (phase.kind === "done" || phase.mode === "box") return [];
    const isOrbiting = phase.mode === "orbit";
    const startT = isOrbiting ? t : phase.startT;
    this.#phase = { kind: "several", startT, fingers: this.#fingers.size, spread: null, twist: 0, rolling: false };
    return isOrbiting ? [{ type: "orbitEnd", ...AT_REST }, this.#startTransform(this.#spread())] : [];
  }

  move(contact: TouchContact): readonly TouchGesture[] {
    const { id, x, y } = contact;
    const before = this.#fingers.get(id);
    if (!before) return [];
    const finger = { ...before, x, y };
    this.#fingers.set(id, finger);
    const phase = this.#phase;
    if (phase.kind === "one" && phase.id === id) return this.#moveOne(phase, before, finger, contact.t);
    if (phase.kind === "several" && this.#fingers.size >= 2) return this.#moveSeveral(phase, contact.t);
    return [];
  }

  up(id: number, t: number): readonly TouchGesture[] {
    const finger = this.#fingers.get(id);
    if (!finger) return [];
    const gestures = this.#endedBy(id, finger, t);
    this.#fingers.delete(id);
    if (this.#fingers.size === 0) this.#phase = IDLE;
    return gestures;
  }

  /** The system has taken the finger over. */
  cancel(id: number): readonly TouchGesture[] {
    if (!this.#fingers.delete(id)) return [];
    return this.cancelAll();
  }

  /** Ends what runs; fingers that are still down mean nothing more. */
  cancelAll(): readonly TouchGesture[] {
    const phase = this.#phase;
    this.#phase = this.#fingers.size > 0 ? DONE : IDLE;
    if (phase.kind === "several" && phase.spread) return [{ type: "transformEnd", ...AT_REST }];
    if (phase.kind !== "one") return [];
    if (phase.mode === "box") return [{ type: "boxCancel" }];
    return phase.mode === "orbit" ? [{ type: "orbitEnd", ...AT_REST }] : [];
  }

  /** Reports a long press, which no event of the page does. */
  poll(now: number): readonly TouchGesture[] {
    const phase = this.#phase;
    if (phase.kind !== "one" || phase.mode !== "pending" || now - phase.startT < LONG_PRESS_MS) return [];
    const finger = this.#fingers.get(phase.id);
    if (!finger) return [];
    this.#phase = { ...phase, mode: "held" };
    this.#lastTap = null;
    return [{ type: "longPress", x: finger.x, y: finger.y }];
  }

  /** In how many milliseconds `poll` may have something to report; null when it won't. */
  nextPollIn(now: number): number | null {
    const phase = this.#phase;
    return phase.kind === "one" && phase.mode === "pending" ? Math.max(0, phase.startT + LONG_PRESS_MS - now) : null;
  }

  #moveOne(
    phase: Phase & { readonly kind: "one" },
    before: Finger,
    finger: Finger,
    t: number,
  ): readonly TouchGesture[] {
    const { x, y, startX, startY } = finger;
    this.#velocity.add({ x, y, t });
    const box = { x0: startX, y0: startY, x, y };
    if (phase.mode === "orbit") return [{ type: "orbit", dx: x - before.x, dy: y - before.y }];
    if (phase.mode === "box") return [{ type: "boxMove", ...box }];
    if (Math.hypot(x - startX, y - startY) <= SLOP_PX) return [];
    if (phase.mode === "held") {
      this.#phase = { ...phase, mode: "box" };
      return [
        { type: "boxStart", ...box },
        { type: "boxMove", ...box },
      ];
    }
    this.#phase = { ...phase, mode: "orbit" };
    return [
      { type: "orbitStart", x: startX, y: startY },
      { type: "orbit", dx: x - startX, dy: y - startY },
    ];
  }

  #moveSeveral(phase: Phase & { readonly kind: "several" }, t: number): readonly TouchGesture[] {
    if (phase.spread) return [this.#transform(phase, phase.spread, t)];
    const fingers = [...this.#fingers.values()];
    const travel = Math.max(...fingers.map(({ x, y, startX, startY }) => Math.hypot(x - startX, y - startY)));
    if (phase.fingers > 2) {
      // Three fingers never move the view.
      const [dx, dy] = this.#meanTravel();
      if (Math.abs(dx) >= SWIPE_PX && Math.abs(dx) > 2 * Math.abs(dy)) {
        this.#phase = DONE;
        return [{ type: "threeFingerSwipe", direction: dx < 0 ? "left" : "right" }];
      }
      if (travel > 3 * SLOP_PX && Math.abs(dy) > Math.abs(dx)) this.#phase = DONE;
      return [];
    }
    if (travel <= SLOP_PX) return [];
    const start = this.#spread(({ startX, startY }) => [startX, startY]);
    return [this.#startTransform(start), this.#transform(phase, start, t)];
  }

  /** From now on the fingers move the view. */
  #startTransform(spread: Spread): TouchGesture {
    if (this.#phase.kind === "several") this.#phase = { ...this.#phase, spread };
    this.#velocity.restart();
    return { type: "transformStart", cx: spread.cx, cy: spread.cy };
  }

  #transform(phase: Phase & { readonly kind: "several" }, before: Spread, t: number): TouchGesture {
    const spread = this.#spread();
    const { cx, cy, distance } = spread;
    this.#velocity.add({ x: cx, y: cy, t });
    const turn = wrapDegrees(spread.angle - before.angle);
    const twist = phase.rolling ? 0 : phase.twist + turn;
    const rolling = phase.rolling || Math.abs(twist) >= this.#twistThreshold;
    // The first roll leaves out the turn that it took to start it.
    const excess = rolling ? twist - Math.sign(twist) * this.#twistThreshold : 0;
    this.#phase = { ...phase, spread, twist, rolling };
    return {
      type: "transform",
      cx,
      cy,
      dx: cx - before.cx,
      dy: cy - before.cy,
      scale: distance === 0 || before.distance === 0 ? 1 : distance / before.distance,
      rotation: phase.rolling ? turn : excess,
    };
  }

  #endedBy(id: number, { x, y, startX, startY }: Finger, t: number): readonly TouchGesture[] {
    const phase = this.#phase;
    if (phase.kind === "one" && phase.id === id) {
      this.#phase = DONE;
      switch (phase.mode) {
        case "pending":
          this.#lastTap = phase.secondTap ? null : { id, x, y, t };
          return [{ type: "tap", x, y, count: phase.secondTap ? 2 : 1 }];
        case "held":
          return [{ type: "contextMenu", x, y }];
        case "orbit":
          return [{ type: "orbitEnd", ...this.#velocity.at(t) }];
        case "box":
          return [{ type: "boxEnd", x0: startX, y0: startY, x, y }];
      }
    }
    if (phase.kind !== "several") return [];
    if (phase.spread) {
      this.#phase = DONE;
      return [{ type: "transformEnd", ...this.#velocity.at(t) }];
    }
    const isTap = t - phase.startT <= (phase.fingers > 2 ? THREE_FINGER_TAP_MS : TWO_FINGER_TAP_MS);
    if (!isTap || this.#fingers.size > 1) return [];
    return [{ type: phase.fingers > 2 ? "threeFingerTap" : "twoFingerTap" }];
  }

  #meanTravel(): readonly [dx: number, dy: number] {
    const fingers = [...this.#fingers.values()];
    const sum = (travelOf: (finger: Finger) => number): number =>
      fingers.reduce((total, finger) => total + travelOf(finger), 0) / fingers.length;
    return [sum(({ x, startX }) => x - startX), sum(({ y, startY }) => y - startY)];
  }

  /** Of the two fingers that came down first. */
  #spread(placeOf: (finger: Finger) => readonly [number, number] = ({ x, y }) => [x, y]): Spread {
    const [first, second = first] = [...this.#fingers.values()].map(placeOf);
    const [x1, y1] = first ?? [0, 0];
    const [x2, y2] = second ?? [0, 0];
    return {
      cx: (x1 + x2) / 2,
      cy: (y1 + y2) / 2,
      distance: Math.hypot(x2 - x1, y2 - y1),
      angle: toDegrees(Math.atan2(y1 - y2, x2 - x1)),
    };
  }
}
