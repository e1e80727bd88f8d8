import type { IdeaSource } from '#shared/plans/ideas.js';
import type { TodoSource } from '#shared/plans/todos.js';
import { Badge, type BadgeTone } from '../ui/badge.js';

type Source = IdeaSource | TodoSource;

const SOURCES: Record<Exclude<Source, 'manual'>, { tone: BadgeTone; title: string }> = {
  extracted: { tone: 'info', title: 'Noted by an assistant during a chat' },
  mined: { tone: 'sun', title: 'Found in an old chat' },
  proposed: { tone: 'rose', title: 'Suggested by a model, and approved by you' },
  mobile: { tone: 'neutral', title: 'From your phone' },
};

/** Tells who has noted a to-do or an idea, unless it was the user. */
export function ItemSourceBadge({ source }: { source: Source }) {
  if (source === 'manual') return null;
  const { tone, title } = SOURCES[source];
  return (
    <span title={title}>
      <Badge tone={tone}>{source}</Badge>
    </span>
  );
}
