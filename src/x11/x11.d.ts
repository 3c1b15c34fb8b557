declare module 'x11' {
  import type { EventEmitter } from 'node:events';

  type Reply<Value> = (error: Error | null | undefined, value: Value) => void;

  export interface TestInput {
    FakeInput(type: number, keycode: number, time: number, window: number, x: number, y: number): void;
    /** Acts also while another program has the server for itself, as devices do. */
    GrabControl(impervious: boolean): void;
  }
  export interface KeyboardState {
    lockedMods: number;
    group: number;
  }
  export interface KeyboardExtension {
    UseExtension(major: number, minor: number, reply: Reply<unknown>): void;
    GetState(device: number, reply: Reply<KeyboardState>): void;
  }
  export interface InputDevices {
    AllDevices: number;
    AllMasterDevices: number;
    XISelectEvents(window: number, events: { deviceId: number; mask: string[] }): void;
  }
  export interface Screens {
    QueryScreens(reply: Reply<{ x: number; y: number; width: number; height: number }[]>): void;
  }
  export interface Extensions {
    xinerama: Screens;
    xinput: InputDevices;
    xtest: TestInput;
    xkb: KeyboardExtension;
  }

  /** Requests are methods by the protocol's own names; the last argument, if it is a function, gets the answer. */
  export interface XClient extends EventEmitter {
    /** By name. Shared by all connections until one is given its own. */
    atoms: Record<string, number>;
    AllocID(): number;
    terminate(): void;
    require<Name extends keyof Extensions>(name: Name, reply: Reply<Extensions[Name]>): void;
    [request: string]: unknown;
  }
  export interface XDisplay {
    client: XClient;
    screen: { root: number }[];
    resource_mask: number;
    min_keycode: number;
    max_keycode: number;
  }
  const x11: {
    createClient(options: { display?: string; shm?: false }, connected: Reply<XDisplay>): XClient;
  };
  export default x11;
}
