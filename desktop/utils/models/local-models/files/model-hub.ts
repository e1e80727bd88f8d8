import { readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { errorMessage, recordOf, textOf } from '#shared/values/unknown-values.js';
import { type ModelUri, validateModelUri } from '../model-uri-policy.js';
import { listParts, namePart } from './model-names.js';

/** A file that can be downloaded. */
export type HubFile = {
  url: string;
  /** As it is called here. */
  fileName: string;
  /** Null where the hub does not tell it. */
  size: number | null;
  /** Changes with the file. Of large files it is their SHA-256; empty where the hub tells none. */
  version: string;
};

const HUB = 'https://huggingface.co';
const ANSWER_MS = 30_000;
const MAX_REDIRECTS = 5;

/** The files of a model: a large one has several. Takes an address that the download policy has approved. */
export async function findModelFiles(uri: string, signal: AbortSignal): Promise<HubFile[]> {
  const checked = validateModelUri(uri);
  if (!checked.ok) throw new Error(checked.error.message);
  const { org, repo, quant, filename } = checked.value;
  const ownName = `hf_${org}_${filename ?? `${repo.replace(/-GGUF$/i, '')}.${quant.toUpperCase()}.gguf`}`;
  const parts = listParts(filename ?? (await findPath(checked.value, signal)));
  return Promise.all(
    parts.map((path, index) => {
      const place = path.split('/').map(encodeURIComponent).join('/');
      const url = new URL(`${org}/${repo}/resolve/main/${place}?download=true`, hubAddress());
      const fileName = parts.length > 1 ? namePart(ownName, index + 1, parts.length) : ownName;
      return describeFile(url.href, fileName, signal);
    }),
  );
}

export async function describeFile(url: string, fileName: string, signal: AbortSignal): Promise<HubFile> {
  let address = url;
  for (let redirects = 0; redirects <= MAX_REDIRECTS; redirects++) {
    const { status, headers } = await ask(address, { method: 'HEAD', redirect: 'manual', signal });
    const target = headers.get('location');
    // Large files come from another server, but the hub itself says what they are.
    const linkedVersion = headers.get('x-linked-etag');
    if (target && !linkedVersion) {
      address = new URL(target, address).href;
      continue;
    }
    if (status >= 400) throw new Error(`The hub does not give out ${fileName} (status ${status}).`);
    const size = Number(headers.get('x-linked-size') ?? headers.get('content-length'));
    const version = (linkedVersion ?? headers.get('etag') ?? '').replace(/^W\/|"/g, '');
    return { url, fileName, size: size > 0 ? size : null, version };
  }
  throw new Error(`The hub sends the request for ${fileName} in a circle.`);
}

/** Like `fetch`. Some models are only for those who have agreed to their terms. */
export async function fetchFromHub(url: string, init: RequestInit): Promise<Response> {
  const response = await fetch(url, init);
  if ((response.status !== 401 && response.status !== 403) || !isAtHub(url)) return response;
  const token = await readToken();
  if (!token) return response;
  const headers = new Headers(init.headers);
  headers.set('authorization', `Bearer ${token}`);
  return fetch(url, { ...init, headers });
}

/** The hub chooses the file for a label such as "Q4_K_M". */
async function findPath({ org, repo, quant }: ModelUri, signal: AbortSignal): Promise<string> {
  const url = new URL(`v2/${org}/${repo}/manifests/${quant}`, hubAddress()).href;
  // Others are not told of the file.
  const response = await ask(url, { headers: { 'user-agent': 'llama-cpp' }, signal });
  const manifest = recordOf(await response.json().catch(() => null));
  const path = textOf(recordOf(manifest.ggufFile).rfilename);
  if (path) return path;
  throw new Error(
    [400, 404].includes(response.status) || response.ok
      ? `The hub has no "${quant}" of ${org}/${repo}: it does not exist there.`
      : `The hub does not answer for ${org}/${repo} (status ${response.status}).`,
  );
}

async function ask(url: string, init: RequestInit & { signal: AbortSignal }): Promise<Response> {
  const { signal } = init;
  try {
    const limited = AbortSignal.any([signal, AbortSignal.timeout(ANSWER_MS)]);
    return await fetchFromHub(url, { ...init, signal: limited });
  } catch (error) {
    signal.throwIfAborted();
    throw new Error(`The hub of the models cannot be reached: ${errorMessage(error)}`);
  }
}

/** Files may lie with others, who must not get the user's token. */
function isAtHub(url: string): boolean {
  return [HUB, hubAddress()].some((address) => new URL(address).origin === new URL(url).origin);
}

/** Mirrors are named by the variables that other programs use as well. */
function hubAddress(): string {
  const address = process.env.MODEL_ENDPOINT || process.env.HF_ENDPOINT || HUB;
  return address.endsWith('/') ? address : `${address}/`;
}

/** Where the hub's own program keeps it. */
async function readToken(): Promise<string> {
  const { HF_TOKEN, HF_TOKEN_PATH, HF_HOME, XDG_CACHE_HOME } = process.env;
  if (HF_TOKEN) return HF_TOKEN;
  const home = HF_HOME || join(XDG_CACHE_HOME || join(homedir(), '.cache'), 'huggingface');
  const text = await readFile(HF_TOKEN_PATH || join(home, 'token'), 'utf8').catch(() => '');
  return text.trim();
}
