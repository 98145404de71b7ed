/** The part of the package that is used here; it brings no types of its own. */
declare module 'x11' {
  /** Answering true says that an error was dealt with. */
  export type Reply<Value> = (error: Error | null, value: Value) => boolean

  export interface XEvent {
    name: string
    wid: number
    atom?: number
    overrideRedirect?: boolean
    /** A property was set (0) or deleted (1). */
    state?: number
    time?: number
    /** Of a key or mouse button, as the input extension reports it. */
    detail?: number
    message_type?: number
    data?: number[]
    owner?: number
    requestor?: number
    selection?: number
    target?: number
    property?: number
    /** Of the window whose shape has changed: which of its shapes, and whether it has one now. */
    window?: number
    kind?: number
    shaped?: number
  }

  export interface XTest {
    KeyPress: 2
    KeyRelease: 3
    FakeInput(type: 2 | 3, keyCode: number, delay: number, root: 0, x: 0, y: 0): void
  }

  export interface XInput {
    XISelectEvents(window: number, selection: { deviceId: number; mask: string[] }): void
  }

  export interface Xkb {
    UseCoreKbd: number
    GetState(device: number, reply: Reply<{ baseMods: number; lockedMods: number; group: number }>): void
    LatchLockState(
      device: number,
      affectLocks: number,
      locks: number,
      affectGroup: boolean,
      group: number,
      affectLatches: 0,
      latches: 0,
      latchesGroup: false,
      latchedGroup: 0,
    ): void
  }

  export interface Shape {
    Rectangles(operation: number, kind: number, window: number, x: number, y: number, rectangles: number[][]): void
    Mask(operation: number, kind: number, window: number, x: number, y: number, bitmap: number): void
    SelectInput(window: number, enable: 0 | 1): void
  }

  export interface Resources {
    ClientIdMask: { LocalClientPID: number }
    QueryClientIds(clients: { client: number; mask: number }[], reply: Reply<{ value: number[] }[]>): void
  }

  export interface Composite {
    Redirect: { Automatic: 0; Manual: 1 }
    RedirectWindow(window: number, how: 0 | 1): void
  }

  export interface Client {
    /** The mask covers the part of a resource's number that its program chose. */
    display: { resource_mask: number }
    on(name: 'event', listener: (event: XEvent) => void): void
    on(name: 'error' | 'end', listener: (error: Error) => void): void
    require(name: 'shape', reply: Reply<Shape>): void
    require(name: 'composite', reply: Reply<Composite>): void
    require(name: 'res', reply: Reply<Resources>): void
    require(name: 'xtest', reply: Reply<XTest>): void
    require(name: 'xinput', reply: Reply<XInput>): void
    require(name: 'xkb', reply: Reply<Xkb>): void
    AllocID(): number
    CreateWindow(id: number, parent: number, x: number, y: number, width: number, height: number): void
    DestroyWindow(window: number): void
    GetKeyboardMapping(firstCode: number, count: number, reply: Reply<number[][]>): void
    /** One bit for each key that is down. */
    QueryKeymap(reply: Reply<Buffer>): void
    GrabServer(): void
    GrabKeyboard(
      window: number,
      ownerEvents: number,
      time: number,
      pointerMode: number,
      keyboardMode: number,
      reply: Reply<number>,
    ): void
    GrabPointer(
      window: number,
      ownerEvents: number,
      mask: number,
      pointerMode: number,
      keyboardMode: number,
      confineTo: number,
      cursor: number,
      time: number,
      reply: Reply<number>,
    ): void
    UngrabServer(): void
    ChangeKeyboardMapping(firstCode: number, symbolsPerCode: number, symbols: number[]): void
    /** The reply comes in any case: with an error when another program holds the combination. */
    GrabKey(
      window: number,
      ownerEvents: 1,
      modifiers: number,
      keyCode: number,
      pointerMode: 1,
      keyboardMode: 1,
      reply: Reply<unknown>,
    ): void
    UngrabKey(window: number, keyCode: number, modifiers: number): void
    TranslateCoordinates(
      from: number,
      to: number,
      x: number,
      y: number,
      reply: Reply<{ destX: number; destY: number }>,
    ): void
    QueryPointer(window: number, reply: Reply<{ rootX: number; rootY: number }>): void
    SetSelectionOwner(window: number, selection: number): void
    GetSelectionOwner(selection: number, reply: Reply<number>): void
    ConvertSelection(requestor: number, selection: number, target: number, property: number): void
    terminate(): void
    GetGeometry(drawable: number, reply: Reply<{ xPos: number; yPos: number; width: number; height: number }>): void
    GetImage(
      format: 2,
      drawable: number,
      x: number,
      y: number,
      width: number,
      height: number,
      planes: number,
      reply: Reply<{ depth: number; data: Buffer }>,
    ): void
    InternAtom(onlyIfExists: boolean, name: string, reply: Reply<number>): void
    QueryTree(window: number, reply: Reply<{ parent: number; children: number[] }>): void
    GetWindowAttributes(window: number, reply: Reply<{ mapState: number }>): void
    GetInputFocus(reply: Reply<{ focus: number }>): void
    GetProperty(
      remove: 0 | 1,
      window: number,
      name: number,
      type: 0,
      offset: number,
      length: number,
      reply: Reply<{ type: number; format: number; data: Buffer }>,
    ): void
    ChangeProperty(mode: 0, window: number, name: number, type: number, bits: number, data: Buffer | number[]): void
    DeleteProperty(window: number, name: number): void
    ChangeWindowAttributes(
      window: number,
      values: { eventMask?: number; overrideRedirect?: 1; backgroundPixel?: number },
    ): void
    SendEvent(window: number, propagate: 0, eventMask: number, event: Buffer): void
    MapWindow(window: number): void
    UnmapWindow(window: number): void
    RaiseWindow(window: number): void
    MoveResizeWindow(window: number, x: number, y: number, width: number, height: number): void
  }

  export interface XDisplay {
    client: Client
    screen: { root: number }[]
  }

  const x11: { createClient(reply: Reply<XDisplay>): Client }
  export default x11
}

declare module 'x11/lib/keysyms.js' {
  /** The description begins with the character, in brackets, where the symbol is one. */
  const symbols: Record<string, { code: number; description: string | null }>
  export default symbols
}
