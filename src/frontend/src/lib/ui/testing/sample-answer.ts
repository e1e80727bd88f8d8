/** An answer with one of everything that models write. */
export const SAMPLE_ANSWER = `## High water

You asked when the **ferry** leaves. It depends on the tide, see https://example.org/tides_(bay)?day=1 or [the harbour's page](https://example.org/harbour).

1. Look up the *next* high water
2. Leave \`90\` minutes before it

| Day | Boats | What happened |
|---|---:|---|
| Monday | 7 | All of them left **before six** |
| Tuesday | 12 | The fog stayed until noon, so that nobody could leave the bay before one |

- [x] Boots
- [ ] A chart

\`\`\`ts
export function tide(hour: number): number {
  return Math.sin((hour / 12.4) * 2 * Math.PI);
}
\`\`\`

![The bay](https://example.org/bay.png)`;
