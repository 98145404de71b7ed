/**
 * Decodes a server-sent event stream into text for a listener. Bytes are decoded and added to a
 * buffer, complete events are cut from it, and each is read for its name and data. The typed
 * events named here switch reasoning on or off or carry text; an event of another name is passed
 * on as plain text, or as an error if it is called 'error'. Decoder, buffer and reasoning state
 * carry over between pieces, so each answer needs its own instance.
 */
enum OfficialAiChatTypedSseEvent {
  ReasoningStart = 'reasoning-start',
  ReasoningDelta = 'reasoning-delta',
  ReasoningEnd = 'reasoning-end',
  TextDelta = 'text-delta',
  Finish = 'finish',
}

interface ChatListener {
  onChunk(text: string): void
  onError(text: string): void
}

/** Turns the server's event stream into pieces of text. Reasoning stands between "<think>" and "</think>". */
export class ChatStream {
  private readonly decoder = new TextDecoder()
  private buffer = ''
  private reasoningOpen = false

  constructor(private readonly listener: ChatListener) {}

  async consumeSseStream(body: AsyncIterable<Uint8Array>, signal: AbortSignal): Promise<void> {
    for await (const piece of body) {
      if (signal.aborted) return
      // With stream set, the decoder keeps back a character whose bytes are cut between two
      // pieces.
      this.drainSseBuffer(this.decoder.decode(piece, { stream: true }))
    }
    this.drainSseBuffer(this.decoder.decode())
  }

  /** An event ends with a blank line, of either kind of line ending. One without it never takes effect. */
  private drainSseBuffer(text: string): void {
    const events = (this.buffer + text).split(/\r?\n\r?\n/)
    // The last part is still unfinished: 'data: a\n\ndata: b' handles 'data: a' and keeps 'data:
    // b' for the next piece.
    this.buffer = events.pop() ?? ''
    for (const event of events) this.handleSseEvent(event.replaceAll('\r', ''))
  }

  private handleSseEvent(event: string): void {
    if (!event.trim()) return
    const lines = event.split('\n')
    const valuesOf = (field: string) =>
      lines.flatMap((line) => (line.startsWith(field) ? [line.slice(field.length)] : []))
    const name = valuesOf('event:').at(-1)?.trim() ?? 'message'
    // One leading space belongs to the format, so 'data: hm' gives 'hm' while further spaces stay.
    // Several data lines become one text with line breaks.
    const data = valuesOf('data:')
      .map((value) => value.replace(/^ /, ''))
      .join('\n')
    if (this.handleTypedSseEvent(name, data)) return
    if (name === 'error') this.listener.onError(data || 'Official AI chat failed')
    else this.listener.onChunk(data)
  }

  /** Answers whether the event belongs to the typed protocol. */
  private handleTypedSseEvent(name: string, data: string): boolean {
    switch (name) {
      case OfficialAiChatTypedSseEvent.ReasoningStart:
        this.setReasoning(true)
        return true
      case OfficialAiChatTypedSseEvent.ReasoningDelta:
        this.setReasoning(true)
        this.listener.onChunk(data)
        return true
      case OfficialAiChatTypedSseEvent.ReasoningEnd:
        this.setReasoning(false)
        return true
      case OfficialAiChatTypedSseEvent.TextDelta:
        this.setReasoning(false)
        this.listener.onChunk(data)
        return true
      default:
        // The finish event is consumed without output; other names go back to the caller.
        return name === OfficialAiChatTypedSseEvent.Finish
    }
  }

  private setReasoning(isOpen: boolean): void {
    // Repeated reasoning deltas open the block once, and text without reasoning before it yields
    // no closing mark.
    if (this.reasoningOpen === isOpen) return
    this.reasoningOpen = isOpen
    this.listener.onChunk(isOpen ? '<think>' : '</think>')
  }
}
