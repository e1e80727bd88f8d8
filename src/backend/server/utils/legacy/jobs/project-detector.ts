/*
 * Sorts conversation summaries into likely projects. Each conversation is matched against fixed
 * rules, and one that fits none becomes a project named after its title. Candidates with the same
 * id are merged and gather their conversations as signals.
 */
import { MemoryManager } from '#store/memory-manager.js';

export type ProjectCandidate = {
  id: string;
  name: string;
  confidence: number;
  /** The conversations that speak for it. */
  signals: { title: string; recap: string }[];
};

const RULES = [
  { id: 'kestrelbay', name: 'kestrelbAY Core', pattern: /\b(kestrelbay|veskctx)\b/i },
  { id: 'memory-app', name: 'Memory App', pattern: /memory\s+(app|system|manager)|persistent\s+memory/i },
];

/** Guesses from the summaries of conversations what the user works on, the likeliest first. */
export async function scanProjects(
  memory: Pick<MemoryManager, 'getConversationSummaries'> = new MemoryManager(),
): Promise<ProjectCandidate[]> {
  const candidates = new Map<string, ProjectCandidate>();
  for (const [title, recap] of Object.entries(await memory.getConversationSummaries())) {
    for (const { id, name, confidence } of findProjects(title, recap)) {
      // The first conversation for an id sets the name; later ones add a signal and can only raise
      // the confidence.
      const candidate = candidates.get(id) ?? { id, name, confidence, signals: [] };
      candidates.set(id, candidate);
      candidate.confidence = Math.max(candidate.confidence, confidence);
      candidate.signals.push({ title, recap });
    }
  }
  return [...candidates.values()].sort((a, b) => b.confidence - a.confidence || a.name.localeCompare(b.name));
}

function findProjects(title: string, recap: string): Omit<ProjectCandidate, 'signals'>[] {
  // One conversation can fit several rules and then counts for each of them.
  const matches = RULES.filter(({ pattern }) => pattern.test(title) || pattern.test(recap));
  if (matches.length > 0) return matches.map(({ id, name }) => ({ id, name, confidence: 0.9 }));
  return [{ id: toSlug(title), name: title, confidence: 0.5 }];
}

/**
 * "Boat: Knots" and "boat knots!" both give "boat-knots". A title without a Latin letter or digit
 * gives an empty id.
 */
function toSlug(title: string): string {
  return title
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');
}
