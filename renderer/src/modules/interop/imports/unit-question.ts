/*
 * Keeps the questions about the unit of imported meshes in a queue in the interop store and
 * applies the answers. An answer takes the first question off the queue and rescales its meshes in
 * the document.
 */
import { UNIT_FACTORS, type DisplayUnit } from "#foundation/basics/text/display-units.ts";
import { sendCameraCommand } from "#store/camera-channel.ts";
import { documentStore } from "#store/document/document-store.ts";
import { refusedByLease } from "#store/document/refused-by-lease.ts";

import { interopStore, type UnitOffer } from "../interop-store.ts";

import { scaledMesh } from "./reference-meshes.ts";

/** Files that look alike are asked about together. */
export function offerUnit(offer: UnitOffer): void {
  const { unitOffers } = interopStore.getState();
  // An "in" offer for mesh b joins a waiting "in" offer for mesh a: the two become one question
  // that keeps its place in the queue.
  const at = unitOffers.findIndex(({ hint }) => hint === offer.hint);
  const joined = { ...offer, meshIds: [...(unitOffers[at]?.meshIds ?? []), ...offer.meshIds] };
  interopStore.setState({ unitOffers: at < 0 ? [...unitOffers, offer] : unitOffers.with(at, joined) });
}

/** Answers the first question; millimetres keep the meshes as they came. */
export function resolveUnitOffer(unit: DisplayUnit): void {
  const [offer, ...later] = interopStore.getState().unitOffers;
  // Checked before the question is taken off, so after a refusal it is still there to be answered.
  // Millimetres change no mesh and need no check.
  if (unit !== "mm" && refusedByLease()) return;
  interopStore.setState({ unitOffers: later });
  if (!offer || unit === "mm") return;
  const meant = new Set(offer.meshIds);
  documentStore.setState(({ referenceMeshes }) => ({
    referenceMeshes: referenceMeshes.map((mesh) => (meant.has(mesh.id) ? scaledMesh(mesh, UNIT_FACTORS[unit]) : mesh)),
  }));
  sendCameraCommand({ kind: "fitAll" });
}
