import sharp from 'sharp';
import { cutText } from '#shared/texts/cut-text.js';
import { escapeHtml } from '#shared/texts/escape-html.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { lastUserText } from './practice-answer.js';
import type { FakeRequest } from './reply.js';

const QUOTE_LENGTH = 50;

/** The whole answer to a request for a picture that nobody wrote one for; undefined when it asks for none. */
export async function drawPracticePicture({ path, body }: FakeRequest): Promise<object | undefined> {
  if (path === '/v1/images/generations') {
    return { data: [{ b64_json: await draw(textOf(body.prompt), textOf(body.size)) }] };
  }
  if (![recordOf(body.generationConfig).responseModalities].flat().includes('IMAGE')) return undefined;
  const data = await draw(lastUserText(body));
  const content = { role: 'model', parts: [{ inlineData: { mimeType: 'image/png', data } }] };
  return { candidates: [{ content, finishReason: 'STOP' }] };
}

async function draw(prompt: string, size = ''): Promise<string> {
  const [, width = 1024, height = 1024] = /^(\d+)x(\d+)$/.exec(size) ?? [];
  const lines = ['Practice picture', cutText(prompt, QUOTE_LENGTH)].map(
    (line, place) => `<text x="50%" y="${45 + 8 * place}%">${escapeHtml(line)}</text>`,
  );
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" font-family="sans-serif" font-size="36" text-anchor="middle"><rect width="100%" height="100%" fill="#bfdbfe"/>${lines.join('')}</svg>`;
  return (await sharp(Buffer.from(svg)).png().toBuffer()).toString('base64');
}
