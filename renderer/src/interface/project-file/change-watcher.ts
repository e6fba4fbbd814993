import { sameItems } from "#foundation/basics/values/same-content.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import { isBeingChanged } from "#store/document/changes-made.ts";
import type { DocumentStore } from "#store/document/document-store.ts";
import { projectFileSavers } from "#store/project-file/saver-registry.ts";

import { openSketchStore } from "./open-sketch.ts";
import { hasOpenToolChange } from "./open-tool-change.ts";

/** A state of the project, to tell later whether it is still the same. */
export interface ProjectMark {
  readonly features: readonly FeatureRecord[];
  readonly openSketch: FeatureRecord | null;
  /** Counts all other changes, since undoing them does not bring the file's state back. */
  readonly otherChanges: number;
  /** Counts what came along with the last of these steps. */
  readonly broughtBySteps: number;
}

export interface ChangeWatcher {
  mark(): ProjectMark;
  /** The project's file holds that state; null when it has none. */
  setSaved(mark: ProjectMark | null): void;
  isChanged(): boolean;
  /** What changes meanwhile is no change of the user's. */
  whileLoading<Result>(load: () => Result): Result;
  /** Calls back after every change, until the function that it answers is called. */
  watch(onChange: () => void): () => void;
}

/** Knows whether the project differs from its file. */
export function createChangeWatcher(document: DocumentStore): ChangeWatcher {
  let otherChanges = 0;
  const broughtBySteps = new WeakMap<readonly FeatureRecord[], number>();
  let isLoading = false;
  const mark = (): ProjectMark => {
    const { features } = document.getState();
    return {
      features,
      openSketch: openSketchStore.getState().step,
      otherChanges,
      broughtBySteps: broughtBySteps.get(features) ?? 0,
    };
  };
  let saved: ProjectMark | null = mark();

  return {
    mark,
    setSaved(savedMark) {
      saved = savedMark;
    },
    isChanged() {
      const now = mark();
      return (
        now.features !== saved?.features ||
        now.openSketch !== saved.openSketch ||
        now.otherChanges !== saved.otherChanges ||
        now.broughtBySteps !== saved.broughtBySteps ||
        isBeingChanged(document.getState())
      );
    },
    whileLoading(load) {
      isLoading = true;
      try {
        return load();
      } finally {
        isLoading = false;
      }
    },
    watch(onChange) {
      const report = (): void => {
        if (!isLoading) onChange();
      };
      const reportOther = (isOfNewStep = false): void => {
        if (isLoading) return;
        const { features, broughtBySteps: count } = mark();
        if (isOfNewStep) broughtBySteps.set(features, count + 1);
        else otherChanges += 1;
        onChange();
      };
      const stops = [
        document.subscribe((state, before) => {
          const isOther =
            state.projectName !== before.projectName ||
            state.parameters !== before.parameters ||
            !haveSameSavedMeshes(state.referenceMeshes, before.referenceMeshes);
          const isNews =
            state.features !== before.features ||
            isBeingChanged(state) !== isBeingChanged(before) ||
            hasOpenToolChange(state) !== hasOpenToolChange(before);
          if (isOther) reportOther();
          else if (isNews) report();
        }),
        openSketchStore.subscribe(report),
        ...projectFileSavers().map((saver) => saver.subscribe?.(reportOther)),
      ];
      return () => {
        for (const stop of stops) stop?.();
      };
    },
  };
}

/** Steps renew the meshes that they generate, which no file holds, whenever the model is evaluated. */
const isSaved = ({ derivedFrom }: ReferenceMesh): boolean => derivedFrom === undefined;

const haveSameSavedMeshes = (meshes: readonly ReferenceMesh[], others: readonly ReferenceMesh[]): boolean =>
  meshes === others || sameItems(meshes.filter(isSaved), others.filter(isSaved));
