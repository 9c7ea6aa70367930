import { createHash } from 'node:crypto';
import type { Plugin } from 'vite';

/**
 * Writes into the page what it may load and run. Scripts and frames are the app's own; pictures, sounds and services
 * may come from any secure address, because some are named only while the app runs.
 */
export function contentPolicy(): Plugin {
  let services = 'https:';
  return {
    name: 'content-policy',
    apply: 'build',
    configResolved({ env }) {
      if (env['FENNOSTRADA_ENVIRONMENT'] === 'development') services += ' http://localhost:*';
      const address = env['FENNOSTRADA_API_BASE_URL'];
      if (address) services += ` ${new URL(address).origin}`;
    },
    transformIndexHtml: {
      order: 'post',
      handler(html, { bundle = {} }) {
        const hashOf = (written: string | Uint8Array) => `'sha256-${createHash('sha256').update(written).digest('base64')}'`;
        const hashesOf = (tag: string) =>
          Array.from(html.matchAll(new RegExp(`<${tag}>(.*?)</${tag}>`, 'gs')), ([, written = '']) => hashOf(written));
        // Vite writes the names of all scripts into the page after this.
        const names = bundle['importmap.json'];
        const scripts = [...hashesOf('script'), ...(names?.type === 'asset' ? [hashOf(names.source)] : [])];
        const policy = [
          "default-src 'self'",
          `script-src 'self' ${scripts.join(' ')}`,
          `style-src 'self' ${hashesOf('style').join(' ')}`,
          `connect-src 'self' ${services}`,
          `img-src 'self' data: blob: ${services}`,
          `media-src 'self' data: blob: ${services}`,
          "frame-src 'none'",
          "object-src 'none'",
          "base-uri 'none'",
          "form-action 'none'",
        ].join('; ');
        return html.replace(
          '<meta charset="utf-8" />',
          `$&\n    <meta http-equiv="Content-Security-Policy" content="${policy}" />`,
        );
      },
    },
  };
}
