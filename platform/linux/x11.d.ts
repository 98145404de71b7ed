/** The part of the package that is used here; it brings no types of its own. */
declare module 'x11' {
  /** Answering true says that an error was dealt with. */
  export type Reply<Value> = (error: Error | null, value: Value) => boolean

  export interface XEvent {
    name: string
    wid: number
    atom?: number
    overrideRedirect?: boolean
  }

  export interface Shape {
    Rectangles(operation: number, kind: number, window: number, x: number, y: number, rectangles: number[][]): void
    Mask(operation: number, kind: number, window: number, x: number, y: number, bitmap: number): void
  }

  export interface Client {
    on(name: 'event', listener: (event: XEvent) => void): void
    on(name: 'error', listener: (error: Error) => void): void
    require(name: 'shape', reply: Reply<Shape>): void
    InternAtom(onlyIfExists: boolean, name: string, reply: Reply<number>): void
    QueryTree(window: number, reply: Reply<{ parent: number; children: number[] }>): void
    GetWindowAttributes(window: number, reply: Reply<{ mapState: number }>): void
    GetInputFocus(reply: Reply<{ focus: number }>): void
    GetProperty(
      remove: 0,
      window: number,
      name: number,
      type: 0,
      offset: number,
      length: number,
      reply: Reply<{ data: Buffer }>,
    ): void
    ChangeProperty(mode: 0, window: number, name: number, type: number, bits: 8 | 32, data: Buffer | number[]): void
    DeleteProperty(window: number, name: number): void
    ChangeWindowAttributes(window: number, values: { eventMask: number }): void
    SendEvent(window: number, propagate: 0, eventMask: number, event: Buffer): void
    MapWindow(window: number): void
    UnmapWindow(window: number): void
    RaiseWindow(window: number): void
  }

  export interface XDisplay {
    client: Client
    screen: { root: number }[]
  }

  const x11: { createClient(reply: Reply<XDisplay>): Client }
  export default x11
}
