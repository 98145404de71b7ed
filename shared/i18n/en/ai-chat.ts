/**
 * Holds the English texts of the AI chat as one constant tree of strings, with no logic of its
 * own. A reader reaches a text by its path, such as `aiChat.failure.silent`, so renaming or moving
 * a key breaks that path, while rewording a value does not. The `failure` group gives each cause
 * its own sentence: `silent` is an answer that did not come in time, `cutOff` one that broke off,
 * `endless` one that had to be ended. Address errors differ by protocol, http for `badAddress` and
 * ws for `badSocketAddress`. `{{name}}` in `deletedServiceLabel` is a slot: with "Local" it reads
 * "Local (deleted)".
 */
export const aiChat = {
  title: 'AI Assistant',
  desc: 'Speed up your workflow with AI',
  searchPlaceholder: 'Search chats...',
  defaultChat: {
    title: 'New Chat',
    content: 'Hi, I am AI assistant, how can I assist you today?',
    typeMessage: 'Type a message and press Enter to send ...',
    thinking: 'Thinking...',
  },
  chatToolbar: {
    resetContext: 'Reset Context',
    promptLibrary: 'Prompts',
  },
  noChatSelected: 'No chats selected',
  prompt: {
    typePromptToSearch: 'Type prompt to search',
    noPromptResult: 'No prompt found',
  },
  reasoningDetail: 'Reasoning Detail',
  regenerateTitle: 'Regenerate Title',
  rename: { title: 'Rename chat', placeholder: 'Name of the chat' },
  titleFailed: 'The AI service found no new title',
  selectChat: 'Chats',
  service: 'AI service of this chat',
  stop: 'Stop the answer',
  editHint: 'Editing message...',
  saveHint: 'Press',
  boundServiceDeleted:
    'The AI service bound to this chat has been deleted. Please choose another service before continuing.',
  deletedServiceLabel: '{{name}} (deleted)',
  failure: {
    unreachable: 'The AI service cannot be reached. Check that it is running, and that its address is right.',
    silent: 'The AI service did not answer in time. Please try again.',
    redirected:
      'The AI service points to another address, which was not followed. Enter that address in the settings if you trust it.',
    cutOff: 'The connection broke off before the answer was complete.',
    noText: 'The AI service sent an empty answer.',
    badAddress: 'The address of the AI service must begin with http:// or https://.',
    badSocketAddress: 'The address of LM Studio must begin with ws:// or wss://.',
    endless: 'The answer did not come to an end, so it was cut off.',
    noModelList: 'This address answers, but not with a list of models. Check it: for many services it ends in “/v1”.',
    noModels: 'The AI service has no model ready. Load one there, then try again.',
    fillInFirst: 'Fill in the fields above first.',
    keyNeeded: 'The address has changed. Enter the API key again: it is sent only to the address it was entered for.',
    noBuiltIn:
      'This version has no AI service of its own. Add one in the settings under “AI Services”, then choose it under the chat.',
  },
}
