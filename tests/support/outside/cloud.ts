import { createHash, randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';

export const CLIENT_ID = '424242';

export interface Person {
  /** 16 letters or digits. */
  id: string;
  email: string;
  name: string;
  organization: string;
}

export interface CloudCall {
  method: string;
  path: string;
  query: URLSearchParams;
  /** Of JSON; undefined without one. */
  body: unknown;
  person: Person;
}
/** More that the cloud does for signed-in people. Undefined: not this one's path. */
export type CloudRoutes = (call: CloudCall) => CloudAnswer | Promise<CloudAnswer> | undefined;
export interface CloudAnswer {
  status?: number;
  body: unknown;
}

export interface CloudOptions {
  port?: number;
  /** Called in turn for every path that the cloud itself doesn't know. */
  routes?: readonly CloudRoutes[];
  accessSeconds?: number;
}

const newSecret = () => randomBytes(16).toString('hex');

const page = (title: string, content: string) =>
  `<!doctype html><html lang="en"><meta name="viewport" content="width=device-width"><title>${title}</title>
<style>body{font:16px system-ui;display:grid;place-content:center;min-height:90vh;gap:1rem}a{padding:.5rem 1rem;border:1px solid}</style>
<h1>${title}</h1>${content}</html>`;

/** The cloud for accounts, on this machine: signs people in with one click and keeps who they are. */
export class Cloud {
  readonly person: Person = {
    id: 'A1b2C3d4E5f6G7h8',
    email: 'ada@quill.example',
    name: 'Ada Quill',
    organization: 'org-ada',
  };
  /** All that was asked for, as "GET /path". */
  readonly requests: string[] = [];
  /** Answers nothing but this status while it is set, or on this path alone. */
  failure: number | undefined;
  /**
   * Compared by its beginning: `/v1/account` makes `/v1/account/app-check` fail, too.
   */
  failingPath: string | undefined;
  /**
   * Read at each exchange, so a change holds for tokens given out afterwards, not for those
   * already out.
   */
  accessSeconds: number;
  readonly #routes: readonly CloudRoutes[];
  readonly #codes = new Map<string, { challenge: string; redirectUri: string }>();
  readonly #refreshTokens = new Set<string>();
  /**
   * Each token with the time it runs out, in milliseconds.
   */
  readonly #accessTokens = new Map<string, number>();
  readonly #server = createServer((request, response) => void this.#serve(request, response));

  /**
   * Private, so that a cloud comes only from `start`, which waits until it has its port.
   */
  private constructor({ routes = [], accessSeconds = 600 }: CloudOptions) {
    this.#routes = routes;
    this.accessSeconds = accessSeconds;
  }

  static async start(options: CloudOptions = {}): Promise<Cloud> {
    const cloud = new Cloud(options);
    // Port 0 lets the system pick a free one, which `url` can read only once the server listens.
    cloud.#server.listen(options.port ?? 0, '127.0.0.1');
    await once(cloud.#server, 'listening');
    return cloud;
  }

  get url(): string {
    return `http://127.0.0.1:${(this.#server.address() as AddressInfo).port}`;
  }

  /** Has the application take this for its cloud. */
  get env(): Record<string, string> {
    return {
      ONDRELLE_ACCOUNT_CONFIG: JSON.stringify(this.#config()),
      ONDRELLE_CLOUD_ENV: 'local',
      ONDRELLE_CLOUD_CLIENT_ID: CLIENT_ID,
    };
  }

  /** Sign-ins that still hold. */
  get sessions(): number {
    // Each renewal swaps one token for another, so a sign-in counts once however often it is
    // renewed.
    return this.#refreshTokens.size;
  }

  /** As if every sign-in had been ended on the website. */
  endSessions(): void {
    // The access tokens have to go as well; otherwise they would be accepted until they ran out.
    this.#refreshTokens.clear();
    this.#accessTokens.clear();
  }

  close(): void {
    // This alone takes no new connections but leaves busy ones open, such as a read that waits for
    // changes; the next line cuts those.
    this.#server.close();
    this.#server.closeAllConnections();
  }

  #config() {
    const { url } = this;
    // Names under `.invalid` never resolve, so an application that picks an environment other than
    // `local` fails instead of reaching a real service.
    const nowhere = 'https://cloud.invalid';
    const unused = { issuer: nowhere, accountApi: nowhere, syncApi: nowhere, dashboard: nowhere, clientId: '000000' };
    const local = {
      issuer: url,
      accountApi: `${url}/v1/account`,
      syncApi: `${url}/v1/sync`,
      dashboard: url,
      clientId: '',
    };
    return {
      schemaVersion: 1,
      browserSessionMaxAgeSeconds: 86_400,
      environments: { prod: unused, dev: unused, local },
    };
  }

  async #serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { method = 'GET' } = request;
    const { pathname, searchParams } = new URL(request.url ?? '/', this.url);
    let text = '';
    for await (const piece of request.setEncoding('utf8')) text += piece;
    // Noted before `failure` is looked at, so requests that are made to fail are listed, too.
    this.requests.push(`${method} ${pathname}`);

    const json = (status: number, body: unknown) =>
      response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body));
    const html = (content: string) =>
      response.writeHead(200, { 'content-type': 'text/html; charset=utf-8' }).end(content);
    if (this.failure !== undefined && pathname.startsWith(this.failingPath ?? '')) return void json(this.failure, {});

    // These paths serve people who have no access token yet, so they are settled before it is
    // checked.
    switch (`${method} ${pathname}`) {
      case 'GET /.well-known/openid-configuration':
        return void json(200, {
          issuer: this.url,
          authorization_endpoint: `${this.url}/authorize`,
          token_endpoint: `${this.url}/token`,
          revocation_endpoint: `${this.url}/revoke`,
        });
      case 'GET /auth/app':
        return void html(this.#consent(searchParams));
      case 'GET /desktop-signed-in':
        return void html(
          searchParams.has('error')
            ? page('Not signed in', '<p>You can close this window.</p>')
            : page('You are signed in', '<p>Go back to Ondrelle.</p>'),
        );
      case 'POST /auth/app/token':
      case 'POST /token': {
        const tokens = this.#exchange(new URLSearchParams(text));
        json(tokens ? 200 : 400, tokens ?? { error: 'invalid_grant' });
        return;
      }
      case 'POST /revoke':
        // Ends the refresh token alone; access tokens already given out hold until their time is
        // up. An unknown token gets 200 as well.
        this.#refreshTokens.delete(new URLSearchParams(text).get('token') ?? '');
        return void json(200, {});
    }

    const token = /^Bearer (.+)$/.exec(request.headers.authorization ?? '')?.[1] ?? '';
    // An unknown token counts as having run out at 0, so it gets 401 like an expired one.
    if ((this.#accessTokens.get(token) ?? 0) < Date.now()) return void json(401, {});
    const body: unknown = text ? JSON.parse(text) : undefined;
    const call = { method, path: pathname, query: searchParams, body, person: this.person };
    // The first answer wins, so an added route can't take over a path that `account` answers.
    for (const route of [account, ...this.#routes]) {
      const answer = await route(call);
      if (answer) return void json(answer.status ?? 200, answer.body);
    }
    json(404, {});
  }

  /** Where the person says yes or no; both lead back to the application. */
  #consent(query: URLSearchParams): string {
    const redirectUri = query.get('redirect_uri')!;
    // `state` goes back with either answer, so that the application can match it to its request.
    // Ampersands are escaped because the address stands in an HTML attribute.
    const back = (fields: Record<string, string>) =>
      `${redirectUri}?${new URLSearchParams({ ...fields, state: query.get('state')! })}`.replaceAll('&', '&amp;');
    const code = newSecret();
    this.#codes.set(code, { challenge: query.get('code_challenge')!, redirectUri });
    return page(
      'Sign in to Ondrelle',
      `<p>As ${this.person.name} (${this.person.email})</p>
<p><a href="${back({ code })}">Allow</a> <a href="${back({ error: 'access_denied' })}">Refuse</a></p>`,
    );
  }

  #exchange(fields: URLSearchParams) {
    const field = (name: string) => fields.get(name) ?? '';
    if (field('grant_type') === 'authorization_code') {
      const asked = this.#codes.get(field('code'));
      // Deleted before the checks, so a code can be tried once, even if that attempt fails.
      this.#codes.delete(field('code'));
      // The consent page was given only a hash; whoever trades in the code must know the text
      // behind it. For an unknown code `asked` is undefined, which fails the same comparison.
      const proof = createHash('sha256').update(field('code_verifier')).digest('base64url');
      if (asked?.challenge !== proof || asked.redirectUri !== field('redirect_uri')) return undefined;
    } else if (!this.#refreshTokens.delete(field('refresh_token'))) return undefined;
    // By now the old code or refresh token is used up, so the application must keep the new
    // refresh token to renew again.
    const [access, refresh] = [newSecret(), newSecret()];
    this.#accessTokens.set(access, Date.now() + this.accessSeconds * 1000);
    this.#refreshTokens.add(refresh);
    return {
      access_token: access,
      expires_in: this.accessSeconds,
      refresh_token: refresh,
      scope: 'openid offline_access',
    };
  }
}

/**
 * A PATCH changes the cloud's own `person`, so the new name shows in later answers and on the
 * sign-in page. Any other method on this path just reads.
 */
const account: CloudRoutes = ({ method, path, body, person }) => {
  if (path === '/v1/account/app-check' && method === 'POST') return { body: { next_check_seconds: 300 } };
  if (path !== '/v1/account') return undefined;
  if (method === 'PATCH') person.name = (body as { display_name: string }).display_name;
  return {
    body: {
      user_id: person.id,
      email: person.email,
      display_name: person.name,
      avatar_url: null,
      avatar_artifact_id: null,
      personal_organization_id: person.organization,
      organizations: [
        { id: person.organization, slug: 'ada', display_name: person.name, role: 'owner', kind: 'personal' },
      ],
    },
  };
};
