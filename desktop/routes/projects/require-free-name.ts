import type { ProjectEntry } from '../../../src/shared/projects.js';
import { Refusal } from '../../utils/system/http/refusal.js';

/** The trimmed name, when none of the other projects has it in any letter case. */
export function requireFreeName(name: string, others: ProjectEntry[]): string {
  const wanted = name.trim();
  if (others.some((other) => other.name.toLowerCase() === wanted.toLowerCase())) {
    throw new Refusal(400, `Project with name '${name}' already exists.`);
  }
  return wanted;
}
