import { useEffect } from 'react'
import { api } from './api'
import { sceneService } from './sceneService'

/** Others save and delete scenes too, and a blank that breaks off has saved the one that undoes it. */
export function useFreshScenes(isOn = true): void {
  useEffect(() => {
    if (!isOn) return undefined
    void sceneService.refresh()
    return api().scenes.onChanged(() => void sceneService.refresh())
  }, [isOn])
}
