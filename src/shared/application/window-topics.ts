import type { OpenConsentQuestion } from '../jobs/consent.js';
import type { ErrandState } from '../jobs/errands.js';
import type { JobStreamEvent } from '../jobs/jobs.js';
import type { CommandChannelMessage } from '../lumora/command-channel.js';

/** What a window is told of each topic that it follows. */
export type TopicEvents = {
  /** How the addresses begin whose answers have changed: whoever shows one of them asks again. */
  'changed-answers': string[];
  /** For the canvas that is open, and for each window. */
  'canvas-commands': CommandChannelMessage;
  'view-commands': CommandChannelMessage;
  /** What models may not do without the user's yes: all that is open now. */
  'consent-questions': OpenConsentQuestion[];
  /** One topic for each job. */
  [job: `jobs/${string}`]: JobStreamEvent;
  /** One topic for each errand, which begins with how it stands; null while there is none. */
  [errand: `errands/${string}`]: ErrandState | null;
};

export type Topic = keyof TopicEvents;
