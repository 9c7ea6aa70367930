/** Whether a build of this name is for families. All others talk to a service on the developer's machine. */
export function isProductionEnvironment(name: string): boolean {
  return !['dev', 'development', 'staging', 'test'].includes(name.trim().toLowerCase());
}
