import { create } from 'zustand';

/**
 * The texts that models are writing now, by the ids of their nodes. They grow many times a second. In the graph, where
 * each change is drawn and saved, they arrive now and then.
 */
const useGrowingTexts = create<Readonly<Record<string, string>>>(() => ({}));

/** All that grows is drawn together: between two pictures the typewriter goes on by itself. */
const SHOW_EVERY_MS = 100;
const news = new Map<string, string>();
const keepers = new Map<string, () => void>();

/** `keep` puts all that has come by now into the graph. */
export function showGrowingText(nodeId: string, text: string, keep?: () => void): void {
  if (news.size === 0) setTimeout(showNews, SHOW_EVERY_MS);
  news.set(nodeId, text);
  if (keep) keepers.set(nodeId, keep);
}

/** For a page that ends: what the user has seen must not wait for its next turn. */
export function keepGrowingTexts(): void {
  for (const keep of keepers.values()) keep();
}

function showNews(): void {
  useGrowingTexts.setState(Object.fromEntries(news));
  news.clear();
}

/** From now on the graph has the whole text. */
export function endGrowingText(nodeId: string): void {
  news.delete(nodeId);
  keepers.delete(nodeId);
  useGrowingTexts.setState(({ [nodeId]: _, ...others }) => others, true);
}

/** As it is now, also what is not drawn yet. */
export function readGrowingText(nodeId: string): string {
  return news.get(nodeId) ?? useGrowingTexts.getState()[nodeId] ?? '';
}

/** The newest of a node's text; `saved` where no model writes on it, or one that another window follows. */
export function useGrowingText(nodeId: string, saved: string): string {
  return useGrowingTexts((texts) => texts[nodeId]) ?? saved;
}
