import { useEffect, useRef } from 'react';
import type { Topic, TopicEvents } from '#shared/application/window-topics.js';

type Follower<Event> = {
  /** What was told before counts no more: how things stand is told anew, as after a break. */
  onStart?: () => void;
  onEvent: (event: Event) => void;
  /** The connection is lost. It comes back by itself. */
  onBreak?: () => void;
};

type FollowTopic = <Name extends Topic>(topic: Name, follower: Follower<TopicEvents[Name]>) => () => void;

declare global {
  interface Window {
    /** Comes with the page's first script, which holds the one connection that each window has. */
    followTopic?: FollowTopic;
  }
}

/** Hears what the server tells of the topic until the function is called that it gives. Any number may follow the same. */
export const followTopic: FollowTopic = (topic, follower) =>
  globalThis.window?.followTopic?.(topic, follower) ?? (() => {});

/** Follows the topic for as long as the component is there; none for null. The handlers may change with every render. */
export function useTopic<Name extends Topic>(
  topic: Name | null,
  follower: Follower<TopicEvents[Name]>,
): void {
  const latest = useRef(follower);
  useEffect(() => {
    latest.current = follower;
  });
  useEffect(() => {
    if (topic === null) return;
    return followTopic(topic, {
      onStart: () => latest.current.onStart?.(),
      onEvent: (event) => latest.current.onEvent(event),
      onBreak: () => latest.current.onBreak?.(),
    });
  }, [topic]);
}
