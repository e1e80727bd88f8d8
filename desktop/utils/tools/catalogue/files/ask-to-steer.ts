import { dirname, join, relative } from 'node:path';
import { pathEqual } from '#base/paths/canonical-path.js';
import type { ConsentQuestion } from '#shared/jobs/consent.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { isTypedByUser } from '../../consent/named-places.js';
import { nameSources } from '../../consent/outside-texts.js';
import { isSteeringPath } from '../../consent/steering-names.js';
import { readText } from '../arguments.js';
import type { ToolCall } from '../built-in-tool.js';
import { readWholeText } from './text-files.js';
import { openWorkspace, requirePath, type Workspace } from './workspace.js';

const MAX_SHOWN_LENGTH = 500;

/** These are read together with the texts that they refer to: `@docs/style.md`, `[style](docs/style.md)`. */
const FIRST_READ = ['CLAUDE.md', 'AGENTS.md'];
const REFERENCE = /@([\w./-]{1,200}\.(?:mdc?|txt))\b|\]\(([^)\s#]{1,200}\.(?:mdc?|txt))/gi;
const MAX_READ_FILES = 50;

/** Asks before a model writes such a file: what a page or a document orders must not get into it. */
export async function askToSteer(args: JsonRecord, call: ToolCall): Promise<ConsentQuestion | null> {
  // A folder that is moved or copied takes such a file along by its own name, which stood there before.
  const path = readText(args, 'destinationPath') ?? requirePath(args);
  const workspace = await openWorkspace(args, call);
  // A link leads to such a file by another name.
  const target = workspace.locate(path).path;
  const realPath = relative(workspace.locate('.', { allowRoot: true }).path, target);
  const isSteering = [path, realPath].some(isSteeringPath) || (await isReferredTo(realPath, workspace));
  if (!isSteering || isTypedByUser(args)) return null;
  const written = textOf(args.content ?? args.newContent ?? args.replace).trim();
  return nameSources({
    title: `Let the model write “${path}”?`,
    message: [
      'Other programs do what this file says: it can have them run commands.',
      ...(written ? [`“${shortenText(written, MAX_SHOWN_LENGTH)}”`] : []),
    ].join('\n\n'),
    confirmLabel: 'Write it',
  });
}

/** Whether coding assistants read the file because another one refers to it, be it by way of further ones. */
async function isReferredTo(path: string, { locate }: Workspace): Promise<boolean> {
  const waiting = listFolders(path).flatMap((folder) => FIRST_READ.map((name) => join(folder, name)));
  const read = new Set<string>();
  for (const each of waiting) {
    if (read.has(each) || read.size === MAX_READ_FILES) continue;
    read.add(each);
    try {
      const file = locate(each);
      if (pathEqual(file.path, locate(path).path)) return true;
      const text = await readWholeText(file);
      for (const [, named, linked] of text.matchAll(REFERENCE)) {
        waiting.push(join(dirname(each), named ?? linked!));
      }
    } catch {
      // It is missing, lies outside or is no text: nothing is read because of it.
    }
  }
  return false;
}

/** From the file's own folder up to the whole project. */
function listFolders(path: string): string[] {
  const folder = dirname(path);
  return folder === '.' ? [folder] : [folder, ...listFolders(folder)];
}
