import { listOf } from '#shared/values/unknown-values.js';
import { readInterestsFile, updateInterestsFile } from './interests-file.js';

type Search<Interest> = {
  resolvedPaths: { memoryPath: string };
  /** Each kind of scan has turns of its own. */
  scan: 'news' | 'trends';
  interests: Interest[];
  isEnough: () => boolean;
  search: (interest: Interest) => Promise<void>;
};

/**
 * Searches for one interest after the other until there is enough. The next scan begins with those that were left out, or the
 * last ones would never be looked for.
 */
export async function searchByTurns<Interest extends { title: string }>({
  resolvedPaths,
  scan,
  interests,
  isEnough,
  search,
}: Search<Interest>): Promise<void> {
  const { leftOut } = await readInterestsFile(resolvedPaths);
  const waiting = listOf(leftOut?.[scan]);
  const isWaiting = ({ title }: Interest) => waiting.includes(title);
  const queue = [...interests.filter(isWaiting), ...interests.filter((interest) => !isWaiting(interest))];
  while (queue.length > 0 && !isEnough()) await search(queue.shift()!);
  if (queue.length === 0 && waiting.length === 0) return;
  await updateInterestsFile(resolvedPaths, (file) => {
    file.leftOut = { ...file.leftOut, [scan]: queue.map(({ title }) => title) };
  });
}
