/** How the server tells of a request that X has refused, with what X has answered. */
const REFUSAL =
  /(?:Twitter API|Token refresh failed: HTTP|Token exchange HTTP|\/users\/me HTTP|HTTP(?= \d{3} on page)) (\d{3})/;
const USED_UP = /CreditsDepleted|UsageCapExceeded|SpendCapReached/;
/** X names the reason for people as well. */
const DETAIL = /"detail":"([^"]+)"/;

/** What the user can do about a refusal of X. Undefined for texts that tell of something else. */
export function explainXRefusal(text: string): string | undefined {
  const status = Number(REFUSAL.exec(text)?.[1]);
  if (!status) return undefined;
  if (status === 402 || USED_UP.test(text)) {
    return 'Your developer account at X has used up what it may read. Add credit in the developer portal of X, or wait until its quota is renewed.';
  }
  if (status >= 500) return 'X does not answer properly just now. Try again later.';
  if (status === 429) return 'X answers no more requests for now. Try again in a quarter of an hour.';
  if (text.includes('Token exchange')) {
    return 'X did not accept your app. Check that its type is “Native App” and that it has the callback address that Kestrelbay shows, then connect again.';
  }
  if (status === 401 || text.includes('Token refresh')) {
    return 'X no longer lets Kestrelbay in. Disconnect your account under Library → Importers → X, then connect it again.';
  }
  if (status === 403) {
    return 'X does not let your developer app read this. Check in the developer portal of X that the app belongs to a project, and what its plan allows.';
  }
  const detail = DETAIL.exec(text)?.[1];
  return detail ? `X says: ${detail}` : `X has refused the request (${status}).`;
}
