import { styled } from '@mui/material/styles'
import { useMemo, useState } from 'react'
import { useShallow } from 'zustand/react/shallow'
import type { EntityId } from '../../../../shared/domain/entities'
import { isParamKeyText } from '../../../../shared/domain/paramKeyText'
import { type ParamKey, type ParamPath, paramKey, splitParamKey } from '../../../../shared/domain/params'
import { useConsoleStore } from '../../state/consoleStore'
import { FreeKeyField } from './FreeKeyField'
import { PickField } from './PickField'
import { inOrderOfUse, itemGroup, itemLabel, type ParamFilter, paramItems, settingLabel } from './paramItems'

interface ParamKeyPickerProps {
  label: string
  /** A stored key may be one that the console doesn't have, or no key at all. */
  value: ParamKey
  onChange: (key: ParamKey) => void
  filter?: ParamFilter | undefined
  disabled?: boolean | undefined
}

/** Binds something to a setting of the console: first the channel, bus or input, then what of it. */
export function ParamKeyPicker({ label, value, onChange, filter = 'any', disabled = false }: ParamKeyPickerProps) {
  const descriptors = useConsoleStore((desk) => desk.descriptors)
  const items = useMemo(() => paramItems(descriptors, filter), [descriptors, filter])
  // A name that has moved to another strip since would find the one that had it.
  const labels = useConsoleStore(
    useShallow(({ values }) => new Map([...items.keys()].map((item) => [item, itemLabel(item, values)]))),
  )
  const [pending, setPending] = usePending(value)

  const current = isParamKeyText(value) ? splitParamKey(value) : undefined
  const item = pending ?? current?.entity
  const settings = useMemo(() => inOrderOfUse((item && items.get(item)) ?? []), [items, item])
  const settingLabels = useConsoleStore(
    useShallow(({ values }) => new Map(settings.map((path) => [path, settingLabel(path, values)]))),
  )

  if (items.size === 0) return <FreeKeyField label={label} value={value} onChange={onChange} disabled={disabled} />

  function pickItem(picked: EntityId | undefined) {
    if (!picked || picked === item) return
    const isSameSetting = current && items.get(picked)?.includes(current.path)
    setPending(isSameSetting ? undefined : picked)
    if (isSameSetting) onChange(paramKey(picked, current.path))
  }

  function pickSetting(path: ParamPath | undefined) {
    if (!item || path === undefined) return
    setPending(undefined)
    onChange(paramKey(item, path))
  }

  return (
    <Pair>
      <PickField
        label="Strip"
        placeholder="Channel, bus, DCA, input…"
        options={[...items.keys()]}
        value={item && items.has(item) ? item : undefined}
        onPick={pickItem}
        labelOf={(each) => labels.get(each) ?? each}
        groupOf={itemGroup}
        filter={(all, typed) => withAllTerms(all, typed, labels)}
        disabled={disabled}
      />
      <PickField
        label={label}
        options={settings}
        value={current && item === current.entity && settings.includes(current.path) ? current.path : undefined}
        onPick={pickSetting}
        labelOf={(path) => settingLabels.get(path) ?? path}
        disabled={disabled || settings.length === 0}
        helperText={pending ? `Choose the setting${current ? `. Until then it stays ${value}` : ''}` : current && value}
        font={SETTING_FONT}
      />
    </Pair>
  )
}

/** The item that was picked while its setting isn't yet. It was picked to replace this value: another one ends it. */
function usePending(value: ParamKey) {
  const [pending, setPending] = useState<{ item: EntityId; insteadOf: ParamKey }>()
  if (pending && pending.insteadOf !== value) setPending(undefined)
  const set = (item: EntityId | undefined) => setPending(item && { item, insteadOf: value })
  return [pending?.insteadOf === value ? pending.item : undefined, set] as const
}

/** "dca 2" finds DCA 2, and a channel is found by its name. */
function withAllTerms(items: EntityId[], typed: string, labels: ReadonlyMap<EntityId, string>): EntityId[] {
  const terms = typed.toLowerCase().split(/\s+/)
  return items.filter((item) => {
    const text = `${item} ${labels.get(item)}`.toLowerCase()
    return terms.every((term) => text.includes(term))
  })
}

const SETTING_FONT = { fontFamily: 'var(--cv-mono)', fontSize: 12.5 }

const Pair = styled('div')(({ theme }) => ({ display: 'flex', flexDirection: 'column', gap: theme.spacing(1.5) }))
