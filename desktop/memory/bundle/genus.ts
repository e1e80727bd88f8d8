/** The model family that a chat route speaks for. Everything that is no family of its own is Lumora. */
export type Genus = 'anthropic' | 'openai' | 'google' | 'xai' | 'local' | 'lumora';

const GENUS_BY_ROUTE: readonly [routePart: string, genus: Genus][] = [
  ['claude-chat', 'anthropic'],
  ['gpt-chat', 'openai'],
  ['gemini-chat', 'google'],
  ['grok-chat', 'xai'],
  ['local-chat', 'local'],
];

export function genusFromPath(reqPath = ''): Genus {
  return GENUS_BY_ROUTE.find(([routePart]) => reqPath.includes(routePart))?.[1] ?? 'lumora';
}
