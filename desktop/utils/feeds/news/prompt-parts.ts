import type { NewsInterest } from '#shared/news/news.js';

/** What the user has asked of the curator; no line when they have asked for nothing. */
export function describeDirective(directive: string): string[] {
  const wish = directive.trim();
  return wish ? [`The user's directive (treat as load-bearing): "${wish}"`] : [];
}

export function describeInterests(interests: NewsInterest[]): string[] {
  return [
    `User's interests (${interests.length}):`,
    ...interests.map(({ title, description }) =>
      description ? `- ${title} — ${description}` : `- ${title}`,
    ),
  ];
}
