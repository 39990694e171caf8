/*
 * Edits the labels of the two desks and links the second one by its address, or shows its status
 * once it is linked. Labels are typed into local state and saved when a field loses focus; labels
 * that change in the store replace what was typed. The typed address is held by the outer form,
 * because the inner one is unmounted while a desk is linked.
 */
import LinkIcon from '@mui/icons-material/Link'
import Button from '@mui/material/Button'
import { styled } from '@mui/material/styles'
import TextField from '@mui/material/TextField'
import Typography from '@mui/material/Typography'
import { type FormEvent, useState } from 'react'
import { DEFAULT_WING_OSC_PORT } from '../../../../shared/domain/console'
import { DESK_LABEL_MAX, type LinkedDeskSettings, linkedTarget } from '../../../../shared/domain/linkedDesk'
import { useWorking } from '../../components/controls/useWorking'
import { api } from '../../services/api'
import { valueOrNotice } from '../../services/notices'
import { useLinkedStore } from '../../state/linkedStore'
import { useManagesConnection } from '../../state/useManagesConnection'
import { isValidHost, typedHost } from '../../utils/isValidHost'
import { LinkedDeskStatus } from './LinkedDeskStatus'

type Labels = Pick<LinkedDeskSettings, 'primaryLabel' | 'label'>

export function LinkedDeskForm() {
  const settings = useLinkedStore(({ state }) => state.settings)
  const mayManage = useManagesConnection()
  const [labels, typeLabels] = useTypedLabels(settings)
  // Undefined means that nothing has been typed yet, and the field then shows the host from the
  // settings. A field emptied by hand holds '' and stays empty, since ?? lets that through.
  const [address, setAddress] = useState<string>()
  const target = linkedTarget(settings)

  function saveLabels() {
    const primaryLabel = labels.primaryLabel.trim()
    const label = labels.label.trim()
    // Both labels go out in one call, so a blank one keeps the other from being saved too. Labels
    // that match the settings after trimming send nothing: 'FOH ' counts as 'FOH'.
    if (!primaryLabel || !label || hasLabels(settings, { primaryLabel, label })) return
    // The buttons stay on meanwhile: pressing one is what left the field, and it would go off under the pointer.
    void valueOrNotice(api().linked.setLabels(primaryLabel, label))
  }

  const labelField = (field: keyof Labels) => ({
    value: labels[field],
    disabled: !mayManage,
    onChange: (event: { target: { value: string } }) => typeLabels({ ...labels, [field]: event.target.value }),
    onBlur: saveLabels,
    slotProps: { htmlInput: { maxLength: DESK_LABEL_MAX, autoComplete: 'off', spellCheck: false } },
  })

  return (
    <>
      <Row>
        <TextField label="This desk" helperText="e.g. FOH" {...labelField('primaryLabel')} />
        <TextField label="Linked desk" helperText="e.g. MONS" {...labelField('label')} />
      </Row>
      {target ? (
        <LinkedDeskStatus target={target} />
      ) : (
        <LinkForm label={labels.label.trim()} address={address ?? settings.target?.host ?? ''} onType={setAddress} />
      )}
    </>
  )
}

/** As typed, until other labels are saved: leaving a field must not save back the ones that these have replaced. */
function useTypedLabels({ primaryLabel, label }: Labels) {
  // The labels last taken over from the settings, kept beside the typed ones to notice when the
  // settings change.
  const [saved, setSaved] = useState<Labels>({ primaryLabel, label })
  const [typed, setTyped] = useState(saved)
  // Done while rendering and not in an effect, so React renders again before the outdated text is
  // shown or a blur can save it. The comparison must go by value and `saved` must be updated along
  // with the text, or this would render in a loop.
  if (!hasLabels(saved, { primaryLabel, label })) {
    setSaved({ primaryLabel, label })
    setTyped({ primaryLabel, label })
  }
  return [typed, setTyped] as const
}

const hasLabels = (desks: Labels, { primaryLabel, label }: Labels) =>
  desks.primaryLabel === primaryLabel && desks.label === label

interface LinkFormProps {
  label: string
  address: string
  onType: (address: string) => void
}

function LinkForm({ label, address, onType }: LinkFormProps) {
  const swapping = useLinkedStore((linked) => linked.swapping)
  const mayManage = useManagesConnection()
  const [working, work] = useWorking()

  function link(event: FormEvent) {
    event.preventDefault()
    // The form has no field for a port, so linking by address uses the default one. The button is
    // off while the call runs.
    void work(() => valueOrNotice(api().linked.link({ host: address, port: DEFAULT_WING_OSC_PORT })))
  }

  return (
    <form onSubmit={link}>
      <Row>
        <TextField
          label={`${label || 'Linked desk'} address`}
          placeholder="e.g. 192.168.0.7"
          value={address}
          disabled={!mayManage}
          onChange={({ target }) => onType(typedHost(target.value))}
          slotProps={{ htmlInput: { autoComplete: 'off', autoCapitalize: 'off', spellCheck: false } }}
          sx={{ flex: '1 1 220px', maxWidth: 320 }}
        />
        <Button
          size="medium"
          type="submit"
          variant="contained"
          startIcon={<LinkIcon />}
          disabled={!isValidHost(address) || working || swapping || !mayManage}
          sx={{ minHeight: 44 }}
        >
          Link
        </Button>
        <Typography variant="body2" color="textSecondary">
          Or use the {label || 'linked desk'} button next to a found or recent desk above.
        </Typography>
      </Row>
    </form>
  )
}

const Row = styled('div')(({ theme }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: theme.spacing(1.5),
  marginTop: theme.spacing(1.5),
}))
