import { recordInArena } from "./arena.ts";
import { directCalls, type LibraryMethod } from "./direct-calls.ts";

type AnyConstructor = new (...args: unknown[]) => object;

/** Methods of the binding itself, which hand out nothing that needs freeing. */
const BINDING_METHODS = new Set(["constructor", "delete", "deleteLater", "isDeleted", "isAliasOf"]);

const isThere = (argument: unknown): boolean => argument !== undefined && argument !== null;

/**
 * Wraps the library so that the open arena scope learns of every object that it makes. Only a few classes are ever
 * collected by themselves; a list, a point or a sub-shape that code forgets would stay until the worker ends.
 */
export function trackLibraryObjects<Library extends object>(library: Library, onException = () => {}): Library {
  const construct = (constructor: AnyConstructor, args: unknown[]): object => {
    try {
      return recordInArena(Reflect.construct(constructor, args));
    } catch (error) {
      onException();
      throw error;
    }
  };
  const wrapped = new WeakSet<object>();
  const track = (owner: object): void => {
    for (const [name, { value, writable }] of Object.entries(Object.getOwnPropertyDescriptors(owner))) {
      if (typeof value !== "function" || !writable || BINDING_METHODS.has(name) || wrapped.has(value)) continue;
      const method: LibraryMethod = value;
      let direct: ReturnType<typeof directCalls> | undefined;
      const tracked: LibraryMethod = function (...args) {
        direct ??= directCalls(method);
        // The binding has words for an argument that is missing; what lies behind it may crash.
        const call = args.every(isThere) ? (direct[args.length] ?? method) : method;
        try {
          return recordInArena(call.apply(this, args));
        } catch (error) {
          onException();
          throw error;
        }
      };
      // The binding keeps the table of a method's overloads on the function itself.
      Object.assign(tracked, method);
      wrapped.add(tracked);
      Reflect.set(owner, name, tracked);
    }
  };
  const members = Object.entries(library).map(([name, member]: [string, unknown]) => {
    if (typeof member !== "function" || typeof member.prototype?.delete !== "function") return [name, member];
    track(member);
    track(member.prototype);
    return [name, new Proxy(member, { construct })];
  });
  return Object.assign(Object.create(library), Object.fromEntries(members));
}
