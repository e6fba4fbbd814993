import { init_planegcs_module, type GcsSystem } from "@salusoft89/planegcs";

/** The constraint solver library. An abort, for want of memory, leaves it unusable. */
export interface Planegcs {
  readonly GcsSystem: new () => GcsSystem;
}

interface PlanegcsOptions {
  readonly instantiateWasm: (imports: WebAssembly.Imports, use: (instance: WebAssembly.Instance) => void) => object;
  readonly printErr: () => void;
}

/** As built the library stops at 21 MB, which a hundred dimensioned rectangles fill; pages are used up only when written. */
const MEMORY_PAGES = 4096;
const MEMORY_SECTION = 5;
const HEADER_LENGTH = 8;

/** Loads the library from the bytes of its wasm file. */
export async function loadPlanegcs(wasm: Uint8Array<ArrayBuffer>): Promise<Planegcs> {
  const module = await WebAssembly.compile(await withMoreMemory(wasm));
  const load: (options: PlanegcsOptions) => Promise<Planegcs> = init_planegcs_module;
  return load({
    instantiateWasm(imports, use) {
      void WebAssembly.instantiate(module, imports).then(use);
      return {};
    },
    printErr() {},
  });
}

/** Replaces the section that sets the size of the memory. */
function withMoreMemory(wasm: Uint8Array<ArrayBuffer>): Promise<ArrayBuffer> {
  let start = HEADER_LENGTH;
  let end = start;
  while (start < wasm.length) {
    const [length, content] = readNumber(wasm, start + 1);
    end = content + length;
    if (wasm[start] === MEMORY_SECTION) break;
    start = end;
  }
  const pages = numberBytes(MEMORY_PAGES);
  const memory = [1, 1, ...pages, ...pages]; // one memory, with its first and its largest size
  const section = Uint8Array.of(MEMORY_SECTION, memory.length, ...memory);
  return new Blob([wasm.subarray(0, start), section, wasm.subarray(end)]).arrayBuffer();
}

/** The file's numbers: seven bits a byte, lowest first, the highest bit set on all but the last. */
function readNumber(bytes: Uint8Array, start: number): readonly [value: number, end: number] {
  let value = 0;
  let position = start;
  let byte: number;
  do {
    byte = bytes[position] ?? 0;
    value += (byte & 127) * 2 ** (7 * (position - start));
    position += 1;
  } while (byte > 127);
  return [value, position];
}

function numberBytes(value: number): readonly number[] {
  return value > 127 ? [(value & 127) | 128, ...numberBytes(value >> 7)] : [value];
}
