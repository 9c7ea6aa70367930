import { StateError } from '../base/errors';

/** Where an installation belongs: each region has its own service, policy, sign-in methods and records. */
export type ServiceRegion = 'CN' | 'GLOBAL';

interface ServiceEndpoints {
  readonly region: ServiceRegion;
  readonly apiOrigin: string;
  readonly webOrigin: string;
  readonly mediaOrigin: string;
}

const endpoints: readonly ServiceEndpoints[] = [
  {
    region: 'CN',
    apiOrigin: 'https://api.fennostrada.cn',
    webOrigin: 'https://www.fennostrada.cn',
    mediaOrigin: 'https://media.fennostrada.cn',
  },
  {
    region: 'GLOBAL',
    apiOrigin: 'https://api.fennostrada.com',
    webOrigin: 'https://www.fennostrada.com',
    mediaOrigin: 'https://media.fennostrada.com',
  },
];

/** Serves the pictures of texts that the service writes, in both regions. */
export const staticMediaHost = 'static.fennostrada.cn';

export function serviceEndpointsFor(region: string): ServiceEndpoints {
  const found = endpoints.find((candidate) => candidate.region === region);
  if (!found) throw new StateError('Unsupported Fennostrada service domain');
  return found;
}

/** The names of the records that each region keeps for itself begin with this. */
export function storageNamespaceForRegion(region: ServiceRegion): string {
  return region === 'CN' ? 'fennostrada' : 'fennostrada_global';
}
