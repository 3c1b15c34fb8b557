/** The few WebAssembly types used here; Node has them only together with the whole browser's. */
declare namespace WebAssembly {
  // Opaque here: it is only passed on from `compile` to `instantiate`.
  interface Module {}
  interface Memory {
    /**
     * Growing the memory detaches this buffer, so views of it have to be made anew afterwards.
     */
    readonly buffer: ArrayBuffer;
  }
  interface Instance {
    /**
     * Left unknown, so a caller must narrow an export before using it.
     */
    readonly exports: Readonly<Record<string, unknown>>;
  }
  function compile(source: Uint8Array): Promise<Module>;
  function instantiate(module: Module, imports: object): Promise<Instance>;
}

declare module 'espeak-ng' {
  export interface FileSystem {
    writeFile(path: string, content: string | Uint8Array): void;
    mkdirTree(path: string): void;
    readFile(path: string): Uint8Array;
  }
  export interface EngineOptions {
    print(line: string): void;
    printErr?(line: string): void;
    arguments: string[];
  }
  interface Options extends EngineOptions {
    /**
     * Runs before the program starts, when files it will read can still be put into `FS`.
     */
    preRun: ((engine: { FS: FileSystem }) => void)[];
    onRuntimeInitialized(): void;
    /**
     * Replaces the engine's own loading, so a module compiled once can serve several engines; the
     * engine goes on only after `done` is called.
     */
    instantiateWasm(
      imports: { env: object },
      done: (instance: WebAssembly.Instance, module: WebAssembly.Module) => void,
    ): object;
  }
  export default function createEngine(options: Options): Promise<{ FS: FileSystem }>;
}

declare module '@echogarden/fvad-wasm' {
  export default function createDetector(): Promise<{
    /**
     * Indexed by 16-bit samples, whereas `_malloc` returns a byte address: address 1000 is index
     * 500.
     */
    HEAP16: Int16Array;
    _malloc(size: number): number;
    _free(at: number): void;
    _fvad_new(): number;
    _fvad_free(detector: number): void;
    _fvad_set_mode(detector: number, mode: number): number;
    _fvad_set_sample_rate(detector: number, rate: number): number;
    /**
     * `at` is a byte address but `length` counts samples: 480 samples take up 960 bytes. A result
     * of 1 means speech.
     */
    _fvad_process(detector: number, at: number, length: number): number;
  }>;
}
