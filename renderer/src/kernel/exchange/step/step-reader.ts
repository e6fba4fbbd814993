import type { Standard_Transient, STEPControl_Reader } from "replicad-opencascadejs";

import { readAsFile } from "#kernel/library/memory-files.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";

/** A STEP file as the library has read it. It remembers what it has transferred, so asking again costs little. */
export class StepReader {
  readonly #oc: Oc;
  readonly #reader: STEPControl_Reader;
  #positions: ReadonlyMap<number, number> | undefined;

  /** Null when the library can't read the file. */
  static open(oc: Oc, file: Uint8Array): StepReader | null {
    const reader = new oc.STEPControl_Reader();
    return readAsFile(oc.FS, file, (path) => reader.ReadFile(path)) === "IFSelect_RetDone"
      ? new StepReader(oc, reader)
      : null;
  }

  private constructor(oc: Oc, reader: STEPControl_Reader) {
    this.#oc = oc;
    this.#reader = reader;
  }

  /** The shape of the record with this number, which is looked for at the position first; null when it has none. */
  transfer(number: number, position: number): TopoDS_Shape | null {
    const entity = this.#entity(number, position);
    this.#reader.ClearShapes();
    if (entity) this.#reader.TransferEntity(entity, new this.#oc.Message_ProgressRange());
    return this.#transferred();
  }

  transferAll(): TopoDS_Shape | null {
    this.#reader.ClearShapes();
    this.#reader.TransferRoots(new this.#oc.Message_ProgressRange());
    return this.#transferred();
  }

  #transferred(): TopoDS_Shape | null {
    const shape = this.#reader.OneShape();
    return shape.IsNull() ? null : shape;
  }

  #entity(number: number, position: number): Standard_Transient | null {
    const model = this.#reader.StepModel();
    const count = model.NbEntities();
    const numberAt = (at: number): number => model.IdentLabel(model.Value(at));
    if (position >= 1 && position <= count && numberAt(position) === number) return model.Value(position);
    this.#positions ??= new Map(Array.from({ length: count }, (_, index) => [numberAt(index + 1), index + 1]));
    const found = this.#positions.get(number);
    return found === undefined ? null : model.Value(found);
  }
}
