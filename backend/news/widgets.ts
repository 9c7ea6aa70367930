import { randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import type { Backend } from '../backend';
import { answer } from '../server/answers';
import { bodyOf, count, id, instant, list, object, orNull, text, textLike } from '../server/checks';

interface Grant {
  readonly grantId: string;
  readonly generation: number;
  readonly expiresAt: string;
}

/** For how long a home screen may show a child's statistics until the app asks again. */
const goodFor = 30 * 24 * 60 * 60 * 1000;

const inventory = object({
  observedAt: instant,
  widgets: list(object({ type: textLike(/^[a-z][a-z0-9_]{0,63}$/), count: orNull(count) }), { atLeast: 1, atMost: 32 }),
});

/** The widgets on families' home screens: leave to show one user's statistics, and how many there are. */
export function widgets({ store, sessions: { signedIn } }: Backend): Hono {
  const root = '/api/v1/learning/statistics/widgets/grants';
  return new Hono()
    .post(root, signedIn, async (c) => {
      const { installationId } = await bodyOf(c, object({ installationId: text }));
      const { user } = c.var;
      const grant: Grant = {
        grantId: randomUUID(),
        generation: store.nextNumber('widget-grants'),
        expiresAt: new Date(Date.now() + goodFor).toISOString(),
      };
      // A home screen holds one: the next takes the place of the last.
      user.table<Grant>('widget-grants').set(installationId, grant);
      return answer(c, { ...grant, viewerId: String(user.account.id) });
    })
    .delete(`${root}/:grantId`, signedIn, async (c) => {
      const { generation } = await bodyOf(c, object({ generation: id }));
      const grants = c.var.user.table<Grant>('widget-grants');
      for (const [installationId, grant] of grants) {
        if (grant.grantId === c.req.param('grantId') && grant.generation === generation) grants.delete(installationId);
      }
      return answer(c, null);
    })
    .put('/api/v1/widget-analytics/inventory', signedIn, async (c) => {
      c.var.user.table('widget-inventory').set('latest', await bodyOf(c, inventory));
      return answer(c, null);
    });
}
