import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import type { AssemblyComponent, AssemblyJoint } from "#foundation/model/assembly/assembly-document.ts";
import { MAX_NAME } from "#foundation/model/assembly/validate-assembly.ts";
import { documentStore } from "#store/document/document-store.ts";

export const componentOfFolder = (folderId: string): AssemblyComponent | undefined =>
  documentStore.getState().assemblyDocument.assembly.components.find((each) => each.folderId === folderId);

/** Of the component that the folder holds. */
export function jointOfFolder(folderId: string): AssemblyJoint | undefined {
  const component = componentOfFolder(folderId);
  return documentStore
    .getState()
    .assemblyDocument.assembly.joints.find(({ parent, child }) =>
      [parent, child].some((part) => part.kind === "component" && part.componentId === component?.id),
    );
}

/** Joints and parts lists call a component like its folder. That is no step of undo, as names of Items are none. */
export function nameComponentOfFolder(folderId: string, name: string): void {
  documentStore.getState().changeAssemblyForGood((assemblyDocument) => {
    const { assembly } = assemblyDocument;
    const components = mapChanged(assembly.components, (component) =>
      component.folderId === folderId ? { ...component, name: name.slice(0, MAX_NAME) } : component,
    );
    return components === assembly.components
      ? assemblyDocument
      : { ...assemblyDocument, assembly: { ...assembly, components } };
  });
}
