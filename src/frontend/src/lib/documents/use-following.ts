import { useEffect } from 'react';
import { isAnswerChanged } from '../server/use-answer.js';
import { followTopic } from '../window/window-topics.js';
import type { DocumentItem } from './document-kind.js';
import type { TextDocument } from './text-document.js';

/** Shows in an open document what others make of it: other windows, models, and programs outside. */
export function useFollowing<Item extends DocumentItem>(document: TextDocument<Item> | null): void {
  useEffect(() => {
    if (!document) return;
    const { kind, id, catchUp } = document;
    const look = () => void catchUp().catch((error) => console.error('Failed to load changes:', error));
    const stop = followTopic('changed-answers', {
      onStart: look,
      onEvent(changes) {
        if (isAnswerChanged(kind.addressOf(id()), changes)) look();
      },
    });
    // The server does not hear of what programs outside write into the files. So look whenever the user comes back to
    // the window.
    window.addEventListener('focus', look);
    return () => {
      stop();
      window.removeEventListener('focus', look);
    };
  }, [document]);
}
