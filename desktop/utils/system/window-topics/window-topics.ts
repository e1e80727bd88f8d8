import type { Topic, TopicEvents } from '#shared/application/window-topics.js';

type Tell<Event> = (event: Event) => void;

/** Tells how things stand, then each change, until the function is called that it gives. */
type TopicSource<Event> = (tell: Tell<Event>, id: string) => (() => void) | undefined;

export type WindowTopics = ReturnType<typeof createWindowTopics>;

/** What open windows are told while they follow it. Whoever has news tells it here, and need not know who listens. */
export function createWindowTopics() {
  const followers = new Map<string, Set<Tell<unknown>>>();
  const sources: { beginning: string; source: TopicSource<unknown> }[] = [];

  /** Tells all windows that follow the topic now. */
  function tell<Name extends Topic>(topic: Name, event: TopicEvents[Name]): void {
    for (const follower of followers.get(topic) ?? []) follower(event);
  }

  /**
   * For topics that begin with how things stand. `jobs/` serves all topics that begin so; the source gets the rest of the
   * name as an id that anybody may have made up.
   */
  function serve<Name extends Topic>(beginning: Name, source: TopicSource<TopicEvents[Name]>): void {
    sources.push({ beginning, source });
  }

  /** Answers what ends the following. */
  function follow(topic: string, follower: Tell<unknown>): () => void {
    const served = sources.find(({ beginning }) => topic.startsWith(beginning));
    const stop = served?.source(follower, topic.slice(served.beginning.length));
    const others = followers.get(topic) ?? new Set();
    followers.set(topic, others.add(follower));
    return () => {
      stop?.();
      if (others.delete(follower) && others.size === 0) followers.delete(topic);
    };
  }

  return { tell, serve, follow };
}
