import { once } from 'node:events';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, expect, test } from 'vitest';
import { createProviderClients } from '../providers/provider-clients.js';
import { describeProviderFailure } from './provider-failure.js';

const PAGE = '<html>\r\n<head><title>502 Bad Gateway</title></head>\r\n<body><hr>nginx</body></html>';

const MODELS = {
  anthropic: 'claude-sonnet-5',
  openai: 'gpt-5.4',
  xai: 'grok-4.5',
  google: 'gemini-3.8-flash',
} as const;
type Provider = keyof typeof MODELS;

let answer = (_res: ServerResponse, _provider: Provider): unknown => undefined;
const server = createServer(async (req, res) => {
  await req.resume().toArray();
  const provider = req.url!.split('/')[1] as Provider;
  answer(res, provider);
});
await once(server.listen(0, '127.0.0.1'), 'listening');
afterAll(() => server.close());
const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

const clients = createProviderClients({
  getSettings: () => ({ anthropicApiKey: 'a', openaiApiKey: 'o', xaiApiKey: 'x', googleApiKey: 'g' }),
  baseUrls: {
    anthropic: `${origin}/anthropic`,
    openai: `${origin}/openai`,
    xai: `${origin}/xai`,
    google: `${origin}/google`,
  },
});

const html = (status: number) => (res: ServerResponse) =>
  res.writeHead(status, { 'content-type': 'text/html' }).end(PAGE);

/** In the middle of an answer that began well, so that there is no status. */
const report = (type: string, message: string) => (res: ServerResponse, provider: Provider) => {
  const error = { type, message, ...(provider === 'google' && { code: 500, status: type }) };
  const name = provider === 'google' ? '' : 'event: error\n';
  res.writeHead(200, { 'content-type': 'text/event-stream' });
  res.end(`${name}data: ${JSON.stringify({ type: 'error', error })}\n\n`);
};

const WAIT = '(Wait a few minutes, or go on with another model.)';
const LOOK = '(Check your network, VPN or proxy, or go on with a local model.)';

test.each<[string, typeof answer, string]>([
  ['a gateway out of order', html(502), `502 The provider is out of order ${WAIT}`],
  ['a gateway that refuses', html(403), `403 The call was refused ${LOOK}`],
  ['a page to log in', html(200), `502 The provider is out of order ${WAIT}`],
  ['an address that leads on', (res) => res.writeHead(302).end(), `302 The call was sent elsewhere ${LOOK}`],
  ['a failure without a word', (res) => res.writeHead(500).end(), `500 The provider is out of order ${WAIT}`],
  ['overload in the stream', report('overloaded_error', 'Overloaded'), `Overloaded ${WAIT}`],
  ['a fault in the stream', report('api_error', 'Internal server error'), `Internal server error ${WAIT}`],
  [
    'a stream without an answer',
    (res) => res.writeHead(200, { 'content-type': 'text/event-stream' }).end(),
    'The answer broke off (Try again, or go on with another model.)',
  ],
])('%s is told in plain words, with a way on, whoever the provider is', async (_case, reply, told) => {
  answer = reply;
  const ask = (provider: Provider) =>
    clients
      .playRound(provider, {
        model: MODELS[provider],
        maxTokens: 100,
        messages: [{ role: 'user', content: 'Hi' }],
        onEvent() {},
      })
      .catch(describeProviderFailure);
  const providers = Object.keys(MODELS) as Provider[];
  expect(await Promise.all(providers.map(ask))).toEqual(providers.map(() => told));
});

test('a provider may say much, but not cover the window', () => {
  const error = Object.assign(new Error('no '.repeat(1000)), { status: 400 });
  expect(describeProviderFailure(error).length).toBeLessThan(600);
});
