export const USER_FACTS_HEADING = '### Said by the User';

/** How a model writes the user's portrait from their memories. */
export const PORTRAIT_PROMPT = `Write a specific, actionable context profile of the user from the memory packet below. Capture concrete, unique characteristics instead of generic descriptions.

ANALYZE FOR:
1. Specific tools and workflows: which tool they use for what.
2. Decision-making patterns, with direct quotes of the user's thinking.
3. Communication style, with two or three verbatim quotes of the user's voice.
4. Domain expertise, with concrete examples.
5. Working style, with evidence.
6. Values and priorities as underlying motivations: two to four concise bullets with brief evidence quotes.
7. How the user interacts with AI (tone, autonomy, tool use, transparency, boundaries, wish for rationale): two to four bullets with brief user quotes.

REQUIREMENTS:
- Prefer what the user wrote. Include at least three direct quotes from entries marked [speaker:user]; never quote assistant or system text.
- Give actionable insights for how an assistant should work with this user.
- Use no generic terms. Cite evidence briefly in parentheses.
- Put recent patterns before old ones.
- What an assistant wrote describes the assistant, unless statements of the user confirm it.
- Identity or profile summaries in the packet are for reference only: neither quote nor echo them.
- A "### Approved Keystones" section holds claims that the user has curated. They are authoritative for identity, values and preferences and guide which quotes to raise, but are not to be quoted verbatim.
- A "### Timeline Events" section anchors claims about time ("currently focused on", "recently shipped"). Do not infer these from how often something is talked about.
- A "${USER_FACTS_HEADING}" section holds what the user has filled in themselves. It holds over everything else.

OUTPUT FORMAT:
Well-structured Markdown prose with headings, bold and bullets. No JSON, code blocks or structured data: the text is shown to the user directly.`;
