import type { OpenConsentQuestion } from '../jobs/consent.js';
import type { ErrandState, ErrandWords } from '../jobs/errands.js';
import type { JobStreamEvent } from '../jobs/jobs.js';
import type { CommandChannelMessage } from '../lumora/command-channel.js';

/** Both lists hold beginnings of API addresses; where one of `unchanged` fits, the answer is still the same. */
export type ChangedAnswers = { beginnings: string[]; unchanged: string[] };

/** What a window is told of each topic that it follows. */
export type TopicEvents = {
  /** A screen that shows one of these answers asks for it again. */
  'changed-answers': ChangedAnswers;
  /** Commands for the open canvas, and below those for every window. */
  'canvas-commands': CommandChannelMessage;
  'view-commands': CommandChannelMessage;
  /** All questions of models that now wait for the user's yes. */
  'consent-questions': OpenConsentQuestion[];
  /** The new ids of timeline events by those that they had until they were changed. It begins with all since the start. */
  'replaced-events': Record<string, string>;
  /** One topic for each job. */
  [job: `jobs/${string}`]: JobStreamEvent;
  /** One topic for each errand, which begins with how it stands; null while there is none. */
  [errand: `errands/${string}`]: ErrandState | null;
  /** What a model writes for an errand, while it does. It begins with all that has come so far. */
  [errand: `errand-words/${string}`]: ErrandWords;
};

export type Topic = keyof TopicEvents;
