/*
 * Answers three agent methods: one lists library materials, and two read and change the
 * environment that the Visualization view uses. A change goes from the raw parameters through a
 * merge with the stored environment and a normalization into the store, and the caller gets the
 * normalized result back. Reading returns the store's state as it is, so both methods answer in
 * the same shape.
 */
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { MATERIAL_CATEGORIES, searchMaterials } from "#foundation/model/materials/find-material.ts";
import type { Material } from "#foundation/model/materials/material.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiParams } from "#interface/agent-api/session/handler-context.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";
import { environmentStore } from "#view/scene/surroundings/environment-store.ts";
import type { Environment } from "#view/scene/surroundings/environment.ts";

import { replaceEnvironment } from "../environment/environment-actions.ts";
import { isEnvironmentPreset, normalizeEnvironment } from "../environment/normalize-environment.ts";

import { GET_SPEC, LIST_SPEC, SET_SPEC } from "./visualization-specs.ts";

/** As agents see it: without what only finds or shades it. */
const materialSummary = (material: Material): object => ({
  id: material.id,
  name: material.name,
  category: material.category,
  color: material.color,
  ownColor: material.ownColor,
  roughness: material.roughness,
  metallic: material.metallic,
  transmission: material.transmission,
  ior: material.ior,
  clearcoat: material.clearcoat,
  ...(material.emissive !== undefined && { emissive: material.emissive }),
  ...(material.density !== undefined && { density: material.density }),
});

/**
 * The words are searched first and the category narrows the result, so both must match. A missing
 * or non-string search becomes the empty string. The categories come back whole, whatever was
 * filtered.
 */
function listMaterials({ search, category }: ApiParams): object {
  const found = searchMaterials(isString(search) ? search : "");
  const materials = found.filter((material) => category === undefined || material.category === category);
  return { materials: materials.map(materialSummary), categories: MATERIAL_CATEGORIES };
}

function setVisualization(params: ApiParams): Environment {
  const { preset, dof } = params;
  // Normalization would quietly turn an unknown preset name into the default, so the name is
  // refused before anything is stored.
  if (isString(preset) && !isEnvironmentPreset(preset)) {
    throw new ApiError("invalidParams", `preset: unknown environment "${preset}"`);
  }
  const current = environmentStore.getState();
  // Later spreads win, so what is sent replaces what is stored. The dof needs a merge of its own,
  // since spreading params swaps the whole object: with a stored fStop of 2, sending {dof:
  // {enabled: true}} would otherwise lose it. A dof that is no record adds nothing and the stored
  // one stays.
  const environment = normalizeEnvironment({
    ...current,
    ...params,
    dof: { ...current.dof, ...(isRecord(dof) && dof) },
  });
  replaceEnvironment(environment);
  return environment;
}

export const VISUALIZATION_METHODS: Readonly<Record<string, ApiMethod>> = {
  "materials.list": { spec: LIST_SPEC, handler: (_, params) => listMaterials(params) },
  "visualization.get": { spec: GET_SPEC, handler: () => environmentStore.getState() },
  "visualization.set": { spec: SET_SPEC, handler: (_, params) => setVisualization(params) },
};
