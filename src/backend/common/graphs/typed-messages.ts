import { readAuthor, USER } from '#shared/graph/message-author.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { readGraphNodes } from './graph-search.js';

/**
 * What the user has sent to several models at once, by the copies of one graph. A message that the assistant has sent there as
 * well is left out.
 */
export function listTypedMessages(paths: readonly string[]): string[] {
  const sent = { own: new Set<string>(), others: new Set<string>() };
  for (const node of paths.flatMap((path) => readGraphNodes(path) ?? [])) {
    const data = recordOf(node.data);
    const text = textOf(data.userMessage).trim();
    if (node.type !== 'orchestratorInput' || !text) continue;
    const isOwn = readAuthor({ id: textOf(node.id), type: node.type, data }) === USER;
    sent[isOwn ? 'own' : 'others'].add(text);
  }
  return [...sent.own].filter((text) => !sent.others.has(text));
}
