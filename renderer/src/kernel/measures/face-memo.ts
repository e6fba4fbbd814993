import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { pinShape, unpinShape } from "#kernel/library/arena.ts";
import { hashShape } from "#kernel/library/distinct-shapes.ts";
import type { Oc, TopoDS_Face } from "#kernel/library/oc.ts";

interface Entry<Note> {
  readonly hash: number;
  /** A handle of the memo's own, which keeps the face alive after its shapes are gone. */
  readonly face: TopoDS_Face;
  readonly note: Note;
}

/** Notes about faces. A face that lives on unchanged in another shape is found again, whichever way it looks there. */
export class FaceMemo<Note> {
  readonly #oc: Oc;
  readonly #byHash = new Map<number, Entry<Note>[]>();
  /** From the least to the most recently used. */
  readonly #entries = new Set<Entry<Note>>();

  constructor(oc: Oc) {
    this.#oc = oc;
  }

  get size(): number {
    return this.#entries.size;
  }

  get(face: TopoDS_Face): Note | undefined {
    const entry = this.#find(face, hashShape(this.#oc, face));
    if (entry) this.#markUsed(entry);
    return entry?.note;
  }

  /** Answers the note that this one replaces. */
  set(face: TopoDS_Face, note: Note): Note | undefined {
    const hash = hashShape(this.#oc, face);
    const former = this.#find(face, hash);
    if (former) this.#remove(former);
    const entry = { hash, face: this.#oc.TopoDS.Face(face), note };
    pinShape(entry.face);
    addToList(this.#byHash, hash, entry);
    this.#markUsed(entry);
    return former?.note;
  }

  /** Drops the least recently used note. */
  dropOldest(): Note | undefined {
    const [oldest] = this.#entries;
    if (oldest) this.#remove(oldest);
    return oldest?.note;
  }

  clear(): void {
    for (const entry of this.#entries) this.#remove(entry);
  }

  #find(face: TopoDS_Face, hash: number): Entry<Note> | undefined {
    return this.#byHash.get(hash)?.find((entry) => entry.face.IsSame(face));
  }

  #markUsed(entry: Entry<Note>): void {
    this.#entries.delete(entry);
    this.#entries.add(entry);
  }

  #remove(entry: Entry<Note>): void {
    this.#entries.delete(entry);
    const others = this.#byHash.get(entry.hash)?.filter((other) => other !== entry) ?? [];
    if (others.length > 0) this.#byHash.set(entry.hash, others);
    else this.#byHash.delete(entry.hash);
    unpinShape(entry.face);
    entry.face.delete();
  }
}
