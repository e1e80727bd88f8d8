import type { CommandChannelMessage } from './command-channel.js';
import type { JobStreamEvent } from './jobs.js';

/** What a window is told of each topic that it follows. */
export type TopicEvents = {
  /** How the addresses begin whose answers have changed: whoever shows one of them asks again. */
  'changed-answers': string[];
  /** For the canvas that is open, and for each window. */
  'canvas-commands': CommandChannelMessage;
  'view-commands': CommandChannelMessage;
  /** One topic for each job. */
  [job: `jobs/${string}`]: JobStreamEvent;
};

export type Topic = keyof TopicEvents;
