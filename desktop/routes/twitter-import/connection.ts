/*
 * Connects an X account by OAuth with PKCE and reports on that connection. The start route
 * registers a pending authorization and returns the address of X's consent page. X then sends the
 * browser to the callback, which finds the pending entry by its state, trades the code for tokens,
 * asks X whose they are and stores the result through twitterAuth. The status and disconnect
 * routes work on that same stored connection.
 */
import { Router } from 'express';
import type { TwitterAuthorization, TwitterStatus } from '#shared/imports/twitter-import.js';
import { explainXRefusal } from '#shared/news/explain-x-refusal.js';
import { cutText } from '#shared/texts/cut-text.js';
import { errorMessage, recordOf, textOf } from '#shared/values/unknown-values.js';
import { getModelPricing } from '../../config/model-pricing.js';
import type { RouteContext } from '../../server/route-context.js';
import type { TwitterAuth, TwitterConnection } from '../../utils/feeds/twitter-auth/twitter-auth.js';
import { readXAnswer, requestTokens, requestX } from '../../utils/feeds/twitter-auth/x-api.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { renderCallbackPage } from './callback-page.js';
import { beginAuthorization, takeAuthorization } from './pending-authorizations.js';

const AUTHORIZE_PAGE = 'https://x.com/i/oauth2/authorize';
/**
 * Serves both as the route and as the end of the redirect address, so the two cannot drift apart.
 */
const CALLBACK_PATH = '/imports/twitter/oauth/callback';
/** None of them allows to post. */
const OAUTH_SCOPES = ['tweet.read', 'users.read', 'offline.access'];

type ConnectionRoutesContext = Pick<RouteContext, 'getPort'> & { twitterAuth: TwitterAuth };

/** Connects an account on X: the user agrees in their own browser, which then comes back here. */
export function createConnectionRoutes({ getPort, twitterAuth }: ConnectionRoutesContext) {
  const router = Router();
  // A function rather than a constant, so that the port is read at the time of each request. OAuth
  // wants the same redirect address in the token request as in the authorization, so both take it
  // from here.
  const redirectUri = () => `http://127.0.0.1:${getPort()}/api${CALLBACK_PATH}`;

  router.post('/imports/twitter/oauth/start', (req, res) => {
    const clientId = textOf(recordOf(req.body).clientId).trim();
    // An id of nothing but spaces is trimmed to an empty string and refused as well.
    if (!clientId) throw new Refusal(400, 'clientId is required');
    // Only the challenge travels through the browser. The matching verifier waits in the pending
    // entry until the callback takes it for the token exchange.
    const { state, codeChallenge } = beginAuthorization(clientId);
    const query = new URLSearchParams({
      response_type: 'code',
      client_id: clientId,
      redirect_uri: redirectUri(),
      scope: OAUTH_SCOPES.join(' '),
      state,
      code_challenge: codeChallenge,
      code_challenge_method: 'S256',
    });
    res.json({
      authUrl: `${AUTHORIZE_PAGE}?${query}`,
      state,
      redirectUri: redirectUri(),
    } satisfies TwitterAuthorization);
  });

  // The user's browser knows no token of the API: the state, which only X can have told it, stands in for one.
  router.get(CALLBACK_PATH, async ({ query }, res) => {
    // Failures go out as a page with status 200 too, since a person in a browser tab reads them
    // and not the program that called start.
    const show = (isConnected: boolean, message: string) =>
      res.type('html').send(renderCallbackPage(isConnected, message));
    // The description is preferred and the bare code is the fallback: error=access_denied alone
    // ends in "request: access_denied". A description without an error does not count as a denial.
    const denial = textOf(query.error_description) || textOf(query.error);
    if (textOf(query.error)) {
      show(false, `Twitter denied the authorization request: ${denial}`);
      return;
    }
    const [code, state] = [textOf(query.code), textOf(query.state)];
    if (!code || !state) {
      show(false, 'Missing code or state parameter.');
      return;
    }
    // Comes before any request to X, so a state that was not handed out here never leads to a
    // token exchange.
    const pending = takeAuthorization(state);
    if (!pending) {
      show(false, 'OAuth state expired or unknown — start the connection again from Kestrelbay.');
      return;
    }
    try {
      const connection = await connect(code, pending);
      // Reached only after both requests to X have succeeded. When either fails, nothing is
      // written and an earlier connection stays as it was.
      await twitterAuth.writeAuth(connection);
      const name = connection.username ?? 'your account';
      show(true, `Connected as @${name}. Kestrelbay now has read-only access to your tweets.`);
    } catch (error) {
      const reason = errorMessage(error) || 'unknown error';
      // Where there is no plainer explanation for the refusal, the raw reason is shown.
      show(false, `Could not complete the connection: ${explainXRefusal(reason) ?? reason}`);
    }
  });

  async function connect(
    code: string,
    { clientId, codeVerifier }: { clientId: string; codeVerifier: string },
  ): Promise<TwitterConnection> {
    // The scope is taken out of the tokens because it may be missing from X's answer. The scopes
    // that were asked for are then recorded instead.
    const { scope, ...tokens } = await requestTokens(
      {
        grant_type: 'authorization_code',
        code,
        redirect_uri: redirectUri(),
        client_id: clientId,
        code_verifier: codeVerifier,
      },
      (status, body) => `Token exchange HTTP ${status}: ${cutText(body, 300)}`,
    );
    const response = await requestX('/2/users/me?user.fields=profile_image_url', {
      headers: { Authorization: `Bearer ${tokens.accessToken}` },
    });
    const answer = await readXAnswer(
      response,
      (status, body) => `/users/me HTTP ${status}: ${cutText(body, 300)}`,
    );
    const account = recordOf(answer.data);
    // Empty account fields become null, so "unknown" has a single form. The sync date and the
    // count start from nothing, also when the same account is connected again.
    return {
      clientId,
      ...tokens,
      scope: scope ?? OAUTH_SCOPES.join(' '),
      userId: textOf(account.id) || null,
      username: textOf(account.username) || null,
      profileImageUrl: textOf(account.profile_image_url) || null,
      lastSyncAt: null,
      totalImported: 0,
    };
  }

  router.get('/imports/twitter/status', async (_req, res) => {
    const connection = await twitterAuth.readAuth();
    res.json(describeConnection(connection));
  });

  router.post('/imports/twitter/disconnect', async (_req, res) => {
    await twitterAuth.clearAuth();
    res.json({ success: true });
  });

  return router;
}

/** The tokens stay here. */
function describeConnection(connection: TwitterConnection | null): TwitterStatus {
  // A stored entry without an access token counts as not connected, whatever else it holds.
  if (!connection?.accessToken) return { connected: false };
  const { username, userId, profileImageUrl, lastSyncAt, totalImported, problem, scope, expiresAt } =
    connection;
  // The fields are named one by one, so a field added to the stored connection does not reach the
  // client by itself. JSON drops undefined values, so null keeps each key present, while problem
  // is left out when there is none. An unknown price is given as 0.
  return {
    connected: true,
    username: username ?? null,
    userId: userId ?? null,
    profileImageUrl: profileImageUrl ?? null,
    lastSyncAt: lastSyncAt ?? null,
    totalImported: totalImported ?? 0,
    ...(problem && { problem }),
    pricePerTweet: getModelPricing('twitter', 'users-me-tweets')?.perResourcePrice ?? 0,
    scope: scope ?? null,
    expiresAt: expiresAt ?? null,
  };
}
