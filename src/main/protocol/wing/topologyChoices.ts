import type { ConsoleTopology } from '../../../shared/domain/console'
import { channelSourceGroups, MONITOR_SOURCES, outputSourceGroups, sidechainSources } from './enumerations'
import { choice } from './WingBinding'

export type TopologyChoices = ReturnType<typeof topologyChoices>

/** Choices that follow from the topology. The lists are long and thousands of descriptors offer them: build each once. */
export function topologyChoices(topology: ConsoleTopology) {
  return {
    channelSource: choice(channelSourceGroups(topology)),
    outputSource: choice(outputSourceGroups(topology)),
    monitorSource: choice(MONITOR_SOURCES(topology)),
    inputKey: choice(sidechainSources('ch', topology)),
    busKey: choice(sidechainSources('bus', topology)),
  }
}
