import { type IpcDeps, registerIpc } from '../../src/main/ipc/registerIpc'
import { Logger } from '../../src/main/logging/Logger'
import { OPERATIONS } from '../../src/shared/ipc/operations'
import { ok } from '../../src/shared/ipc/results'
import { ADMIN_POLICY } from '../../src/shared/permissions/permissions'
import { atMost, type BenchRow, percentile } from './figures'

const REQUESTS = 5000

/** What the boundary adds to each request of a page: rights, arguments and the answer. The services do nothing here. */
export async function bench(): Promise<BenchRow[]> {
  const router = registerIpc(idleServices(), () => [])
  const { channel } = OPERATIONS.params.set
  const times: number[] = []
  for (let n = 0; n < REQUESTS; n++) {
    const startedAt = performance.now()
    await router.invoke(channel, [[{ key: 'ch.1/fader', value: -n / REQUESTS }]])
    times.push(performance.now() - startedAt)
  }
  // 99 of 100 are faster; the slowest ones of all tell more about what else the computer does.
  return [atMost('a request through the boundary', percentile(times, 0.99), 'ms', 1)]
}

function idleServices(): IpcDeps {
  const idle = new Proxy({}, { get: () => () => ok() })
  const known: Partial<IpcDeps> = {
    logger: new Logger({ sinks: [] }),
    policy: () => ADMIN_POLICY,
    isTrustedSender: () => true,
  }
  return new Proxy(known, { get: (deps, name) => Reflect.get(deps, name) ?? idle }) as IpcDeps
}
