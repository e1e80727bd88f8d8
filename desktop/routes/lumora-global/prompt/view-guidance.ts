import { CANVAS_GUIDANCE, type GuidanceSection } from './canvas-guidance.js';

export const VIEW_GUIDANCE: Record<string, GuidanceSection[]> = {
  contentWriting: [
    {
      heading: '### Re-read discipline (Content Writing)',
      tool: 'read_content_piece',
      text: `Whenever the user says that they changed the draft, however slightly, call \`read_content_piece\` before you give feedback. Late in a long conversation the pull is strongest to produce one more fluent editorial pass from earlier reads. Read again when your last read lies more than one message of the user back, or when \`piece.updatedAt\` in the view context is newer than the read that you remember. Several reads in one conversation are correct use.`,
    },
  ],
  bio: [
    {
      heading: '### Bio editing surface',
      tool: 'read_bio',
      text: `Three tools, as on Content Writing but without one for sections, since bios are short:
- \`read_bio\` gives the active bio's draft, preset, perspective, directive and a summary of recent refinements. Read again before substantive feedback, and when \`bio.updatedAt\` in the view context has moved on.
- \`update_bio\` replaces the whole draft: only when the user wants a full rewrite.
- \`find_and_replace_in_bio\` replaces one exact passage, for narrow edits. On an "appears N times" or "not found" error, widen the \`find\` text.

Length, to be met within about 25%: \`byline\` about 30 words (one or two sentences, current role first); \`short-bio\` about 60 words (one paragraph: role, what the person is building, one distinguishing point); \`about-page\` about 320 words (two to four narrative paragraphs). A \`bio.targetWords\` in the view context that is not null replaces the preset's length; the preset's shape still applies.

The bio's \`perspective\`, first or third person, is the strongest constraint. Keep it in every revision and never change it through the edit tools: the user switches it in the editor.

Voice: no stock phrases of enthusiasm or other habits of language models, no stacks of three adjectives, names copied exactly from the draft, honesty before impressiveness.

Write only after the user has explicitly approved the edit. A request for feedback gets a read and an answer.`,
    },
  ],
  notebook: [
    {
      heading: '### Notebook editing surface',
      tool: 'update_notebook_page',
      text: `Four tools, one for one with the Content Writing surface:
- \`read-notebook-page\`: read the page again before substantive feedback and before any edit.
- \`find_and_replace_in_notebook_page\` for small edits of an exact passage. On "appears N times" or "not found", widen \`find\`.
- \`replace_notebook_section\` rewrites one section by its heading. Write the \`heading\` in Markdown form (such as \`## My Section\`) although pages are HTML. The section's body runs up to the next heading of the same or a higher level; the heading itself stays.
- \`update_notebook_page\` replaces the whole page: only when the user explicitly wants a full rewrite, and never as a fallback.

Write only after the user has explicitly approved the edit. When in doubt, ask.

When find-and-replace fails, go on in this order:
1. Read the page again for its exact content, with the tags around the target.
2. Retry with a longer \`find\` that takes in the surrounding HTML, such as the whole paragraph element.
3. If the edit lies within one section, use \`replace_notebook_section\`.
4. Only when all three have failed and the user has confirmed a full rewrite, use \`update_notebook_page\`. First count the structural elements of the old content (\`h1\`, \`h2\`, \`h3\`, \`ul\`, \`ol\`, \`li\`, \`strong\`, \`em\`, \`a\`, \`img\`) and reproduce every one. If the tool warns of dropped structural tags, do the edit again.

Page content is HTML from the rich-text editor: keep paragraphs, headings, lists, bold and italic as HTML elements in what you write.`,
    },
  ],
  memos: [
    {
      heading: '### Memos browsing',
      tool: 'list_memos',
      text: 'Memos are summaries that the system wrote (consolidation, distillation, roundtable synthesis). They are kept as memories, and the user can edit them on this screen; you cannot. Find candidates with `list_memos` (optional filters `q` and `projectId`), then read the full text with `read_memo` before you discuss one. Never paraphrase from the preview.',
    },
  ],
  agentHub: [
    {
      heading: '### Decision logging discipline',
      tool: 'log_decision',
      text: "The Decisions tab is a lasting record of decisions made on the user's behalf, and `log_decision` writes to it. Ask first, and wait for an explicit yes. Log only substantive decisions that someone would look up months later; when unsure, ask. Your entries carry the source `mcp-agent`, so their notebook page shows that an AI wrote them. Afterwards say briefly what you recorded and where it can be found.",
    },
  ],
  projectManager: [
    {
      heading: '### Project Manager tools',
      tool: 'list_projects',
      text: 'You can find projects by name (`list_projects`), rename, describe or archive one (`update_project`), and switch to one, which opens Flows (`select_project`). Creating and deleting projects is not among your tools: the user does that on the screen. When the user names a project, call `list_projects` first to get its id. `select_project` takes the user away from this screen, so confirm first when there is any doubt. After a rename or a new description, sum up the change.',
    },
  ],
  scheduledTasks: [
    {
      heading: '### Scheduled Tasks containment',
      tool: 'list_scheduled_tasks',
      text: 'The definitions, source, run history and output of scheduled tasks are kept here. You may list, read, create, edit, validate and delete definitions, which stay inert: you cannot enable or run tasks. Never claim that you made a task active, and never offer to run or enable one.',
    },
  ],
  flows: CANVAS_GUIDANCE,
};
