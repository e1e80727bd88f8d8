/*
 * Checks that `describeFile` sends the user's token to the hub alone and not to a server it
 * redirects to. Two local servers write down the authorization header of each request they get,
 * and the test compares those lists.
 */
import { once } from 'node:events';
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished, test, vi } from 'vitest';
import { describeFile } from './model-hub.js';

async function startHost(answer: RequestListener): Promise<string> {
  const host = createServer(answer).listen(0, '127.0.0.1');
  onTestFinished(() => void host.close());
  await once(host, 'listening');
  return `http://127.0.0.1:${(host.address() as AddressInfo).port}`;
}

test("the user's token for the hub reaches no host to which the hub leads", async () => {
  const heard: Record<string, (string | undefined)[]> = { hub: [], elsewhere: [] };
  const elsewhere = await startHost(({ headers }, res) => {
    heard.elsewhere!.push(headers.authorization);
    res.writeHead(403).end();
  });
  const hub = await startHost(({ headers }, res) => {
    heard.hub!.push(headers.authorization);
    if (headers.authorization) res.writeHead(302, { location: `${elsewhere}/owl.gguf` }).end();
    else res.writeHead(401).end();
  });
  // Makes this server count as the hub; the other differs in its port and thus in its origin.
  vi.stubEnv('MODEL_ENDPOINT', hub);
  vi.stubEnv('HF_TOKEN', 'hf_secret');
  onTestFinished(() => void vi.unstubAllEnvs());

  const description = describeFile(`${hub}/owl.gguf`, 'owl.gguf', new AbortController().signal);
  await expect(description).rejects.toThrow('status 403');
  // The hub hears two requests, as the token goes out only after its 401.
  expect(heard).toEqual({ hub: [undefined, 'Bearer hf_secret'], elsewhere: [undefined] });
});
