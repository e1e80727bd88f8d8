import type { ProjectEntry } from '#shared/projects/projects.js';
import { isSameName } from '#shared/texts/same-name.js';
import { isOutside } from '#store/privacy/audience.js';
import { Refusal } from '../../utils/system/http/refusal.js';

/** The trimmed name, when none of the other projects has it in any letter case. */
export function requireFreeName(name: string, others: ProjectEntry[]): string {
  const wanted = name.trim();
  // Programs outside would learn of a private project by its name.
  const known = isOutside() ? others.filter(({ isPrivate }) => !isPrivate) : others;
  if (known.some((other) => isSameName(other.name, wanted))) {
    throw new Refusal(400, `Project with name '${name}' already exists.`);
  }
  return wanted;
}
