import type { Locator, Page, Route } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';
import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import { CONTINUATION_SENTENCE } from '#shared/chat/continuation.js';
import type { NodeData, SavedGraph } from '#shared/graph/graph-records.js';
import { keysOf } from '../canvas/testing/provider-answers.js';

const STREAM = '/api/claude-chat/stream';

/** Nodes in a row, each joined to the one before; their ids begin with their types. */
function chainOf(data: Record<string, NodeData>): SavedGraph {
  const ids = Object.keys(data);
  return {
    nodes: ids.map((id, index) => ({
      id,
      type: id.split('-')[0],
      position: { x: index * 600, y: 0 },
      data: data[id]!,
    })),
    edges: ids.slice(1).map((id, index) => ({ id, source: ids[index]!, target: id })),
  };
}

async function openChat(graph: SavedGraph, answer: (route: Route) => unknown = () => {}) {
  const graphs: Record<string, SavedGraph> = { trip: graph };
  const answers = {
    '/api/health/providers': () => keysOf('anthropic', 'openai'),
    '/api/local-models': () => ({ models: [] }),
    [STREAM]: answer,
    '/api/gpt-chat/stream': (route: Route) => answerWith(route, 'GPT says Porto.'),
  };
  const page = await openCanvas({ graphs, answers });
  await switchTo(page, 'Classic');
  return { page, graphs, box: page.locator('textarea') };
}

/** For answers that come when the test wants them. */
function holdBack() {
  let release = () => {};
  const waiting = new Promise<void>((resolve) => {
    release = resolve;
  });
  return { waiting, release };
}

const switchTo = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const say = (route: Route, ...events: ChatStreamEvent[]) =>
  route.fulfill({ body: events.map((event) => JSON.stringify(event)).join('\n') });
const answerWith = (route: Route, text: string) =>
  say(route, { type: 'assistantText', text }, { type: 'done', result: { text } });

test('an imported conversation goes on in the chat and is the same on the canvas', async () => {
  const sent: { messages: unknown[] }[] = [];
  const { waiting, release } = holdBack();
  const { page, graphs, box } = await openChat(
    chainOf({
      'claudeInput-1': { userMessage: 'Where to?', interactionState: 'sent' },
      'claudeResponse-1': { content: 'Lisbon.', timestamp: '2026-03-01T09:00:00Z' },
    }),
    async (route) => {
      sent.push(route.request().postDataJSON());
      await waiting;
      await answerWith(route, 'By night train.');
    },
  );
  await page.locator('textarea:focus').waitFor();
  await page.keyboard.type('How do I get');

  // What is being written is there in both views.
  await switchTo(page, 'Canvas');
  await expect.poll(() => box.inputValue()).toBe('How do I get');
  await switchTo(page, 'Classic');
  await box.press('End');
  await page.keyboard.type(' there?');
  await page.keyboard.press('Enter');
  await page.getByText('Claude is thinking...').waitFor();
  await vi.waitUntil(() => sent.length > 0);
  // As from the canvas, models learn when something was said, and by whom.
  expect(sent[0]!.messages).toEqual([
    { role: 'user', content: 'Where to?' },
    { role: 'assistant', content: '[2026-03-01 09:00] [Claude]: Lisbon.' },
    { role: 'user', content: expect.stringMatching(/^\[[-\d: ]{16}\] How do I get there\?$/) },
  ]);

  // The next message can be written meanwhile, and survives the way to the canvas and back.
  await page.keyboard.type('And back?');
  await switchTo(page, 'Canvas');
  release();
  await page.getByText('By night train.').waitFor();
  await switchTo(page, 'Classic');
  await page.getByText('By night train.').waitFor();
  await vi.waitFor(async () => expect(await box.inputValue()).toBe('And back?'));
  await vi.waitFor(() =>
    expect(graphs.trip!.nodes.map(({ type }) => type)).toEqual([
      'claudeInput',
      'claudeResponse',
      'claudeInput',
      'claudeResponse',
      'claudeInput',
    ]),
  );
});

test('a message that gets no answer comes back, before what was written meanwhile', async () => {
  const { waiting, release } = holdBack();
  const { page, box } = await openChat(chainOf({ 'claudeInput-1': {} }), async (route) => {
    await waiting;
    await route.fulfill({ status: 500, json: { error: 'The key is blocked' } });
  });
  await box.fill('Where to?');
  await page.keyboard.press('Enter');
  await page.getByText('Claude is thinking...').waitFor();
  await page.keyboard.type('And when?');
  release();
  await page.getByText('The key is blocked').waitFor();
  await expect.poll(() => box.inputValue()).toBe('Where to?\n\nAnd when?');
});

test('half an answer can be asked for again, and both stay', async () => {
  let tries = 0;
  const { page } = await openChat(chainOf({ 'claudeInput-1': {} }), (route) =>
    tries++ ? answerWith(route, 'Lisbon.') : say(route, { type: 'assistantText', text: 'Lis' }),
  );
  await page.locator('textarea').fill('Where to?');
  await page.keyboard.press('Enter');
  await page.getByText('The answer ended before it was complete').waitFor();
  await switchTo(page, 'Ask again');
  await page.getByText('Lisbon.').waitFor();
  await page.getByText('Branch 2 of 2').waitFor();
  await switchTo(page, 'Previous branch');
  await page.getByText('The answer ended before it was complete').waitFor();
  await expect.poll(() => page.getByText('Lisbon.').count()).toBe(0);
});

test('a question can be asked in other words, and a new conversation takes what is typed next', async () => {
  const { page, box, graphs } = await openChat(
    chainOf({
      'claudeInput-1': { userMessage: 'Where to?', interactionState: 'sent' },
      'claudeResponse-1': { content: 'Lisbon.' },
      'claudeInput-2': { userMessage: 'By train?', interactionState: 'sent' },
      'claudeResponse-2': { content: 'Two nights.' },
      'claudeInput-3': {
        userMessage: `You are Claude. ${CONTINUATION_SENTENCE} Go on.`,
        interactionState: 'sent',
      },
      'claudeResponse-3': { content: 'Or fly.' },
    }),
    (route) => answerWith(route, 'Three hours.'),
  );
  // Nobody has said what the button has sent.
  await page.getByText('Continued with Claude', { exact: true }).waitFor();

  const change = async (question: string) => {
    const item = page.getByRole('listitem').filter({ hasText: question });
    await item.getByRole('button', { name: 'Change this question' }).click();
    await page.keyboard.press('Control+A');
  };
  await change('By train?');
  // It is written in its own place, and nothing has happened before it is sent.
  await page.getByText('Two nights.').waitFor();
  await page.keyboard.press('Escape');
  await page.getByText('By train?').waitFor();
  expect(graphs.trip!.nodes).toHaveLength(6);

  await change('By train?');
  await page.keyboard.type('By plane?');
  await page.keyboard.press('Enter');
  await page.getByText('Three hours.').waitFor();
  await page.getByText('Lisbon.').waitFor();
  await switchTo(page, 'Previous branch');
  await page.getByText('Two nights.').waitFor();

  // The first question has nothing before it, and still is a branch of the same conversation.
  await change('Where to?');
  await page.keyboard.type('Where from?');
  await page.keyboard.press('Enter');
  await page.getByText('Three hours.').waitFor();
  await page.getByText('Branch 2 of 2').waitFor();
  await switchTo(page, 'Previous branch');
  await page.getByText('Lisbon.').waitFor();

  await switchTo(page, 'New conversation');
  await page.keyboard.type('What to read?');
  await expect.poll(() => box.inputValue()).toBe('What to read?');

  // What was begun there is found again by its words.
  await page.getByRole('button', { name: 'New conversation' }).first().click();
  await page.getByRole('menuitem', { name: 'Where from?' }).click();
  await page.getByText('Three hours.').waitFor();
  await switchTo(page, 'Where from?');
  await page.getByRole('menuitem', { name: 'Not sent yet: What to read?' }).click();
  await expect.poll(() => box.inputValue()).toBe('What to read?');
});

test('a question that is asked again goes to the model that was just chosen', async () => {
  const { page, graphs } = await openChat(
    chainOf({
      'claudeInput-1': { userMessage: 'Where to?', interactionState: 'sent' },
      'claudeResponse-1': { content: 'Lisbon.' },
      'claudeInput-2': {},
    }),
  );
  await page.getByLabel('Answered by').click();
  await page.getByRole('option', { name: 'GPT' }).click();
  await switchTo(page, 'Ask this again');
  await page.getByText('GPT says Porto.').waitFor();
  await vi.waitFor(() => {
    const asked = graphs.trip!.nodes.filter(({ data }) => data.userMessage === 'Where to?');
    expect(asked.map(({ type }) => type)).toEqual(['claudeInput', 'gptInput']);
  });
  await switchTo(page, 'Previous branch');
  await page.getByText('Lisbon.').waitFor();
});

test('a choice is sent like a typed message, and what was being written stays', async () => {
  const sent: { messages: { content: string }[] }[] = [];
  const { page, box } = await openChat(
    chainOf({
      'gptInput-1': { userMessage: 'Where to?', interactionState: 'sent' },
      'claudeResponse-1': { content: 'A) Lisbon\nB) Porto' },
    }),
    (route) => {
      sent.push(route.request().postDataJSON());
      return answerWith(route, 'Good.');
    },
  );
  await box.fill('By the way');
  await page.getByRole('button', { name: 'B Porto' }).click();
  await page.getByText('Good.').waitFor();
  expect(sent[0]!.messages.at(-1)!.content).toMatch(/\] I choose B\) Porto$/);
  await expect.poll(() => box.inputValue()).toBe('By the way');
});

test('a long conversation opens at its end, and leads back to its beginning', async () => {
  const turns = Array.from({ length: 2000 }, (_, index): [string, NodeData] =>
    index % 2
      ? [`claudeResponse-${index}`, { content: `**Answer ${index}** ${'of many words '.repeat(50)}` }]
      : [`claudeInput-${index}`, { userMessage: `Question ${index}`, interactionState: 'sent' }],
  );
  const { page } = await openChat(chainOf(Object.fromEntries(turns)));
  const conversation = page.getByLabel('Conversation', { exact: true });
  const inSight = (text: string) =>
    vi.waitUntil(async () => {
      const place = await conversation.getByText(text, { exact: true }).boundingBox();
      return place && place.y > 0 && place.y < 900;
    });
  await inSight('Answer 1999');
  // The list hears that it has been moved only when more has arrived already.
  await conversation.evaluate((list) => {
    list.scrollTop -= 10;
    list.scrollTop += 10;
    for (const text of ['', 'The newest words']) {
      const paragraph = document.createElement('p');
      paragraph.style.minHeight = text ? '' : '1500px';
      paragraph.textContent = text;
      list.firstElementChild!.append(paragraph);
    }
  });
  await inSight('The newest words');
  await conversation.press('Home');
  await inSight('Question 0');
  // No longer as bare text.
  await inSight('Answer 1');
});

test('back on the canvas one sees the last conversation rather than an empty one, whole at any width', async () => {
  const graph = chainOf({
    'gptInput-1': { userMessage: 'Where to?', interactionState: 'sent' },
    'gptResponse-1': { content: 'Lisbon.' },
    'gptInput-2': {},
  });
  // The last message stands at the right edge of a wide window.
  const { page, box } = await openChat({ ...graph, viewport: { x: -500, y: 150, zoom: 1 } });
  const isWhole = async (node: Locator) => {
    const { x, width } = (await node.boundingBox())!;
    return x >= 0 && x + width <= 900;
  };
  await switchTo(page, 'New conversation');
  await page.setViewportSize({ width: 900, height: 900 });
  await switchTo(page, 'Canvas');
  await expect.poll(() => isWhole(page.locator('.react-flow__node[data-id="gptInput-2"]'))).toBe(true);

  await switchTo(page, 'Classic');
  await box.fill('What to read?');
  await switchTo(page, 'Canvas');
  // The message that has the keyboard would come into sight next.
  await page.waitForTimeout(1000);
  await expect.poll(() => isWhole(page.locator('.react-flow__node').last())).toBe(true);
});

test('what was said in the chat goes on upon the canvas, with nothing over the next message', async () => {
  const text = 'A boat at nine.\n\n'.repeat(14);
  const { page, box } = await openChat(chainOf({ 'claudeInput-1': {} }), (route) => answerWith(route, text));
  await box.fill('When?');
  await box.press('Enter');
  await page.getByText('A boat at nine.').last().waitFor();
  await switchTo(page, 'Canvas');
  const next = page.locator('.react-flow__node-claudeInput', { hasText: 'Your turn...' });
  await expect
    .poll(async () => {
      const { y, height } = (await next.boundingBox())!;
      return (await page.getByRole('region', { name: 'Node palette' }).boundingBox())!.y - y - height;
    })
    .toBeGreaterThan(0);
});

test('each conversation of a project knows who the user is', async () => {
  const sent: string[] = [];
  const { page } = await openChat(
    chainOf({
      'contextProfile-1': { identity: { name: 'Ada', profession: 'Boat builder' } },
      'claudeInput-1': { userMessage: 'Where to?', interactionState: 'sent' },
      'claudeResponse-1': { content: 'Lisbon.' },
    }),
    (route) => {
      sent.push(route.request().postData()!);
      return answerWith(route, 'The log of a voyage.');
    },
  );
  await switchTo(page, 'New conversation');
  await page.keyboard.type('What to read?');
  await page.keyboard.press('Enter');
  await page.getByText('The log of a voyage.').waitFor();
  expect(sent[0]).toContain('Boat builder');
  expect(sent[0]).not.toContain('Lisbon');
});

test('a conversation keeps the name that the user gives it', async () => {
  const { page, graphs } = await openChat(
    chainOf({
      'claudeInput-1': { userMessage: 'Where to?', interactionState: 'sent' },
      'claudeResponse-1': { content: 'Lisbon.' },
    }),
  );
  await switchTo(page, 'Where to?');
  await page.getByRole('menuitem', { name: 'Rename this conversation' }).click();
  await page.getByLabel('Name of the conversation').fill('Summer trip');
  await page.keyboard.press('Enter');
  await switchTo(page, 'Summer trip');
  await vi.waitFor(() => expect(graphs.trip!.nodes[0]!.data.chatName).toBe('Summer trip'));
});
