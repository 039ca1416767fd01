import type { ChatData } from '../../model/chat_data'

/** The messages that are ticked in order to be deleted together. */
export class Selection {
  isMultiple = false
  readonly #chatIds = new Set<string>()

  constructor(private readonly changed: () => void) {}

  get chatIds(): string[] {
    return [...this.#chatIds]
  }

  has({ chat }: ChatData): boolean {
    return chat !== undefined && this.#chatIds.has(chat.id)
  }

  toggle({ chat }: ChatData) {
    if (chat && !this.#chatIds.delete(chat.id)) this.#chatIds.add(chat.id)
    this.changed()
  }

  begin() {
    this.isMultiple = true
    this.changed()
  }

  end() {
    this.isMultiple = false
    this.#chatIds.clear()
    this.changed()
  }
}
