import type { IdeaSource } from '../../../shared/ideas.js';
import type { TodoSource } from '../../../shared/todos.js';
import type { BadgeTone } from './ui/badge.js';

/** The badges of to-dos and ideas that tell who noted them. */
export const ITEM_SOURCE_TONES: Record<IdeaSource | TodoSource, BadgeTone> = {
  manual: 'violet',
  extracted: 'info',
  mined: 'sun',
  proposed: 'rose',
  mobile: 'neutral',
};
