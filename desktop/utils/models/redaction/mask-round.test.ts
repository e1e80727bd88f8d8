/*
 * Plays rounds through the provider clients against a fake provider and checks both sides: the
 * body that was sent, where the user's names and addresses must be missing, and the answer and
 * events handed back, where they must stand again. One fake provider, one client and one settings
 * object serve all tests. A scripted reply has to be set before the round that is to get it.
 */
import { afterAll, beforeEach, expect, test } from 'vitest';
import type { CloudProvider } from '#shared/models/catalog.js';
import { startFakeProvider } from '../../../testing/fake-provider.js';
import type { RoundEvent, RoundMessage } from '../model-rounds/model-round.js';
import { createProviderClients } from '../providers/provider-clients.js';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
beforeEach(() => provider.reset());

const settings = {
  anthropicApiKey: 'a',
  openaiApiKey: 'o',
  xaiApiKey: 'x',
  googleApiKey: 'g',
  redactPII: true,
};
const { playRound } = createProviderClients({ getSettings: () => settings, baseUrls: provider.baseUrls });

const LETTER =
  'From: Ada Lovelace\nWrite to ada@example.org and bob@example.org. I wrote "[EMAIL 9]" on the form.';
const MODELS: [CloudProvider, string][] = [
  ['anthropic', 'claude-sonnet-5'],
  ['openai', 'gpt-4o'],
  ['openai', 'gpt-6-astra'],
  ['xai', 'grok-4.5'],
  ['google', 'gemini-2.5-flash'],
];
const sent = () => JSON.stringify(provider.requests.at(-1)?.body);
/** As the model has read it. */
const maskIn = (text: RegExp) => text.exec(sent().replaceAll('\\n', '\n'))![1]!;

test.each(MODELS)(
  '%s (%s) never reads names and addresses, and they are back in all that it gives',
  async (maker, model) => {
    const messages: RoundMessage[] = [{ role: 'user', content: LETTER }];
    const tools = [{ name: 'write', description: 'Writes', parameters: { type: 'object', properties: {} } }];
    const round = { model, messages, tools, maxTokens: 1000 };
    provider.reply('Hello');
    await playRound(maker, round);
    // Masks are numbered in the order they are given out, whatever their kind. The "[EMAIL 9]"
    // that the user wrote goes first and becomes [EMAIL 1], the addresses become [EMAIL 2] and
    // [EMAIL 3], and the name [PERSON 4].
    const [ada, adaMail, bobMail] = [/From: (.*?)\n/, /Write to (.*?) and/, /and (.*?)\. I/].map(maskIn);
    expect(new Set([ada, adaMail, bobMail]).size).toBe(3);
    expect(sent()).not.toMatch(/Lovelace|example\.org/);

    const events: RoundEvent[] = [];
    const to = { list: [`${bobMail}`], note: `For ${ada}` };
    // The last mask is read from the first request, since the next round has not been played yet.
    // The backslash before it stands for a model that escapes brackets, and has to vanish with the
    // mask.
    provider.reply([
      `Dear ${ada}, I write to ${bobMail}. \\${maskIn(/wrote \\"(.*?)\\"/)}`,
      { tool: 'write', arguments: to },
    ]);
    const answer = await playRound(maker, { ...round, onEvent: (event) => void events.push(event) });
    const said = 'Dear Ada Lovelace, I write to bob@example.org. [EMAIL 9]';
    expect(answer.texts.join('')).toBe(said);
    expect(events.map((event) => (event.type === 'text' ? event.text : '')).join('')).toBe(said);
    expect(answer.toolCalls).toMatchObject([
      { arguments: { list: ['bob@example.org'], note: 'For Ada Lovelace' } },
    ]);

    // A tool finds somebody new: whoever was masked before keeps their mask, also where earlier messages are gone.
    const results = [
      { call: answer.toolCalls[0]!, result: { found: 'eve@example.org, then bob@example.org' } },
    ];
    // Masks are found again by the identity of answer.state, so the answer itself is passed on,
    // not a copy of its state. Four masks exist, so the new address gets [EMAIL 5]. With fresh
    // masks, [EMAIL 3] and [PERSON 4] would stay unresolved.
    provider.reply(`${bobMail} and ${ada}`);
    const next = await playRound(maker, {
      ...round,
      messages: [
        { role: 'user', content: 'Go on' },
        { answer, results },
      ],
    });
    expect(sent()).not.toMatch(/Lovelace|example\.org/);
    expect(next.texts.join('')).toBe('bob@example.org and Ada Lovelace');
  },
);

test('what a model has said with a name in it tells no later request who was masked', async () => {
  const messages = [
    { role: 'user', content: LETTER },
    { role: 'assistant', content: 'Dear Ada Lovelace, …' },
    { role: 'user', content: 'Shorter' },
  ];
  await playRound('anthropic', { model: 'claude-sonnet-5', messages, maxTokens: 1000 });
  // "Dear" does not mark a name. It is masked here only because the letter, earlier in the list,
  // has already given it a mask.
  expect(sent()).not.toContain('Lovelace');
});

test('JSON stays JSON, also with a name that stands on two lines', async () => {
  const messages = [{ role: 'user', content: 'By Ada\nLovelace' }];
  const round = { model: 'gpt-4o', messages, maxTokens: 1000, json: {} };
  // The name is put back in escaped form because the round has json set. A bare line break within
  // the string would make JSON.parse throw.
  provider.reply('{"author": "[PERSON 1]"}');
  const { texts } = await playRound('openai', round);
  expect(JSON.parse(texts.join(''))).toEqual({ author: 'Ada\nLovelace' });
});

test('without the setting nothing is masked', async () => {
  // The client's getSettings returns this same object, so the change reaches it without a new
  // client.
  settings.redactPII = false;
  const messages = [{ role: 'user', content: LETTER }];
  for (const [maker, model] of MODELS) {
    await playRound(maker, { model, messages, maxTokens: 1000 });
    expect(sent()).toContain('From: Ada Lovelace');
  }
  settings.redactPII = true;
});
