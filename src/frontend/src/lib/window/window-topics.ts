import { useEffect } from 'react';
import type { Topic, TopicEvents } from '#shared/application/window-topics.js';
import { useLatest } from '../ui/use-latest.js';

type Follower<Event> = {
  /**
   * The connection has begun, perhaps after a break. What was told before counts no more: the server now tells anew how
   * things stand.
   */
  onStart?: () => void;
  onEvent: (event: Event) => void;
  /** The connection is lost. It comes back by itself. */
  onBreak?: () => void;
};

type FollowTopic = <Name extends Topic>(topic: Name, follower: Follower<TopicEvents[Name]>) => () => void;

declare global {
  interface Window {
    /** Made by the page's first script, which holds the one connection that each window has for news. */
    followTopic?: FollowTopic;
  }
}

/**
 * Hands the follower all that the server tells of a topic, which may have any number of followers. Returns a function
 * that ends this.
 */
export const followTopic: FollowTopic = (topic, follower) =>
  globalThis.window?.followTopic?.(topic, follower) ?? (() => {});

/** Follows a topic, or none for null, for as long as the component is there. The handlers may change with every render. */
export function useTopic<Name extends Topic>(
  topic: Name | null,
  follower: Follower<TopicEvents[Name]>,
): void {
  const latest = useLatest(follower);
  useEffect(() => {
    if (topic === null) return;
    return followTopic(topic, {
      onStart: () => latest.current.onStart?.(),
      onEvent: (event) => latest.current.onEvent(event),
      onBreak: () => latest.current.onBreak?.(),
    });
  }, [topic]);
}
