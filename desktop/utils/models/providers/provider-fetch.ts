import { isPage } from '#shared/texts/is-page.js';
import { getPatientAgent } from '../../system/http/patient-agent.js';

/** Models that think for longer say so in between. A provider that hangs would keep its caller for ever. */
const LONGEST_SILENCE_MS = 15 * 60_000;

const BAD_GATEWAY = 502;

/**
 * The `fetch` that the provider libraries use. What a provider answers to a failed call becomes the text of the
 * library's error, so keys are taken out of it here, where all libraries pass.
 */
export function createProviderFetch(
  scrub: (text: string) => string,
  silenceMs = LONGEST_SILENCE_MS,
): typeof fetch {
  return async (input, init) => {
    const options = {
      ...init,
      // A redirect would carry the key's header on to whatever host it names. It comes back as a failed call. With
      // 'error' instead, Node forgets the signal at its next garbage collection, and an answer cannot be stopped any more.
      redirect: 'manual' as const,
      dispatcher: await getPatientAgent(silenceMs),
    };
    // Node's fetch takes an agent, of which the standard's types know nothing.
    const response = await fetch(input, options as RequestInit);
    const hasPage = response.ok && (await holdsPage(response));
    if (response.ok && !hasPage) return response;

    const headers = new Headers(response.headers);
    // They describe the bytes on the wire, not the text that was read from them.
    headers.delete('content-length');
    headers.delete('content-encoding');
    const { statusText } = response;
    const status = hasPage ? BAD_GATEWAY : response.status;
    return new Response(scrub(await response.text()), { status, statusText, headers });
  };
}

/**
 * Whether a gateway has answered with a page for people, such as one to log in. The type alone does not tell: some local
 * servers send their answers under it.
 */
async function holdsPage(response: Response): Promise<boolean> {
  if (!response.headers.get('content-type')?.includes('html')) return false;
  const reader = response.clone().body?.getReader();
  const start = await reader?.read();
  // It ends only with the response itself.
  void reader?.cancel();
  return isPage(new TextDecoder().decode(start?.value));
}
