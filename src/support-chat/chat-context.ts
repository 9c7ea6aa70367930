import { createContext, useContext } from 'react';
import { StateError } from '../base/errors';
import type { SupportChatPageController } from './support-chat-page-controller';

export const ChatContext = createContext<SupportChatPageController | null>(null);

/** The conversation that this part of the page belongs to. */
export function useChat(): SupportChatPageController {
  const chat = useContext(ChatContext);
  if (!chat) throw new StateError('There is no chat around this component');
  return chat;
}
