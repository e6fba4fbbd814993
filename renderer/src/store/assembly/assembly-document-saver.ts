/*
 * Makes project file savers that each keep one part of the assembly document, chosen by its key.
 * Saving reads the part from the document store, loading writes it back beside the other parts,
 * and the subscription reports changes of that part alone.
 */
import { EMPTY_ASSEMBLY_DOCUMENT, type AssemblyDocument } from "#foundation/model/assembly/assembly-document.ts";
import type { ProjectFileField } from "#foundation/model/document/project-file-fields.ts";
import { documentStore } from "#store/document/document-store.ts";
import { fieldSaver } from "#store/project-file/field-saver.ts";
import type { ProjectFileSaver } from "#store/project-file/saver-registry.ts";

interface PartSaver<Part extends keyof AssemblyDocument> extends Pick<ProjectFileSaver, "id" | "order"> {
  readonly part: Part;
  readonly field: ProjectFileField<AssemblyDocument[Part]>;
}

/** Keeps a part of the assembly document in a field of the project file. */
export const assemblyDocumentSaver = <Part extends keyof AssemblyDocument>({
  part,
  ...saver
}: PartSaver<Part>): ProjectFileSaver =>
  fieldSaver({
    ...saver,
    save: () => documentStore.getState().assemblyDocument[part],
    // An undefined value loads the empty part, so nothing of the former document's part stays. The
    // other parts are carried over, so savers of different parts can load one after another.
    load: (value = EMPTY_ASSEMBLY_DOCUMENT[part]) =>
      documentStore.setState(({ assemblyDocument }) => ({ assemblyDocument: { ...assemblyDocument, [part]: value } })),
    subscribe: (onChange) =>
      documentStore.subscribe(({ assemblyDocument }, former) => {
        // Compared by identity: an edit is noticed when it puts a new object in place, not when it
        // changes the old one.
        if (assemblyDocument[part] !== former.assemblyDocument[part]) onChange();
      }),
  });
