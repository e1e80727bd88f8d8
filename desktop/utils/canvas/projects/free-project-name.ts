import type { ProjectEntry } from '#shared/projects/projects.js';
import { toNameForm } from '#shared/texts/same-name.js';

/** The name, with the first free number behind it when one of the projects has it in any letter case: "Bees 2". */
export function findFreeProjectName(name: string, projects: readonly Pick<ProjectEntry, 'name'>[]): string {
  const fold = (each: string) => toNameForm(each).toLowerCase();
  const taken = new Set(projects.map((project) => fold(project.name)));
  let free = name;
  for (let number = 2; taken.has(fold(free)); number++) free = `${name} ${number}`;
  return free;
}
