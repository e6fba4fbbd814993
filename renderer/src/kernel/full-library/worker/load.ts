/*
 * Loads the library's script at run time and starts it with altered imports: calls are counted,
 * and registrations of types that aren't wanted are dropped. The script asks for its instance
 * through `instantiateWasm`. The memory is caught there, before the script gets the instance and
 * begins to register types, because their names can be read only from that memory. The finished
 * library then gets its objects tracked and its memory as a property.
 */
import { trackLibraryObjects } from "#kernel/library/track-objects.ts";

import { countCalls } from "./call-limit.ts";
import type { FullOc } from "./full-oc.ts";
import { isWanted } from "./wanted-classes.ts";

type Instantiate = (imports: WebAssembly.Imports) => Promise<WebAssembly.Instance>;

/** The functions by which the library registers a type, and which of their parameters points to its name. */
const NAME_POSITIONS: Readonly<Record<string, number>> = { __embind_register_class: 10, __embind_register_enum: 1 };
/** Those that add to the type that their first parameter stands for. */
const REGISTERS_MEMBER = /^__embind_register_(?:class_|enum_value)/u;

/** Starts the complete library. Its script must be a file of its own: bundling would rename its functions. */
export async function loadFullLibrary(scriptAddress: string, instantiate: Instantiate): Promise<FullOc> {
  type Library = Omit<FullOc, "wasmMemory">;
  const script: { default: (options: object) => Promise<Library> } = await import(/* @vite-ignore */ scriptAddress);
  let memory: WebAssembly.Memory | undefined;
  const library = await new Promise<Library>((resolve, reject) => {
    const options = {
      print() {},
      printErr() {},
      instantiateWasm(imports: WebAssembly.Imports, receive: (instance: WebAssembly.Instance) => void) {
        countCalls(imports);
        registerOnlyWanted(imports, (address) => (memory ? textAt(memory, address) : ""));
        // A failure here never reaches the script, whose own promise would stay open; hence the
        // separate `reject`.
        instantiate(imports)
          .then((instance) => {
            memory = Object.values(instance.exports).find((value) => value instanceof WebAssembly.Memory);
            return receive(instance);
          })
          .catch(reject);
        // Tells the script that the instance will come later, through `receive`.
        return {};
      },
    };
    script.default(options).then(resolve, reject);
  });
  if (!memory) throw new Error("the library has no memory");
  return Object.assign(trackLibraryObjects(library), { wasmMemory: memory });
}

function registerOnlyWanted(imports: WebAssembly.Imports, nameAt: (address: number) => string): void {
  const wantedTypes = new Set<number | undefined>();
  for (const namespace of Object.values(imports)) {
    for (const [key, register] of Object.entries(namespace)) {
      if (typeof register !== "function") continue;
      // Goes by the function's own name, since the key in the imports may be a shortened one.
      const namePosition = NAME_POSITIONS[register.name];
      if (namePosition === undefined && !REGISTERS_MEMBER.test(register.name)) continue;
      namespace[key] = (...parameters: number[]): void => {
        const type = parameters[0];
        // A type must be registered before its members: its first parameter is remembered here,
        // and members of a type that isn't remembered are dropped without an error.
        if (namePosition !== undefined && isWanted(nameAt(parameters[namePosition] ?? 0))) wantedTypes.add(type);
        if (wantedTypes.has(type)) register(...parameters);
      };
    }
  }
}

function textAt({ buffer }: WebAssembly.Memory, address: number): string {
  // A new view for each name, because a memory that grows gives up its old buffer.
  const bytes = new Uint8Array(buffer, address);
  return String.fromCodePoint(...bytes.subarray(0, bytes.indexOf(0)));
}
