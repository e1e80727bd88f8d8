import { listOf } from '#shared/values/unknown-values.js';
import { readInterestsFile, updateInterestsFile } from './interests-file.js';

type Search<Interest> = {
  resolvedPaths: { memoryPath: string };
  /** Each kind of scan has turns of its own. */
  scan: 'news' | 'trends';
  interests: Interest[];
  isEnough: () => boolean;
  /** Answers whether the service has. */
  search: (interest: Interest) => Promise<boolean>;
};

/** Each may take half a minute until it gives up, and some users follow dozens of interests. */
const MAX_FAILURES_IN_A_ROW = 3;

/**
 * Searches for one interest after the other until there is enough, or the service seems to answer no more. The next scan
 * begins with those that were left out, or the last ones would never be looked for.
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
  let failures = 0;
  while (queue.length > 0 && !isEnough() && failures < MAX_FAILURES_IN_A_ROW) {
    failures = (await search(queue.shift()!)) ? 0 : failures + 1;
  }
  if (queue.length === 0 && waiting.length === 0) return;
  await updateInterestsFile(resolvedPaths, (file) => {
    file.leftOut = { ...file.leftOut, [scan]: queue.map(({ title }) => title) };
  });
}
