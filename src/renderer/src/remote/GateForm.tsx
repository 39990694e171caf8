/*
 * Passes a form's submit on to its owner, without the page being loaded anew.
 */
import { styled } from '@mui/material/styles'
import type { FormEvent, ReactNode } from 'react'

export function GateForm({ onSubmit, children }: { onSubmit(): void; children: ReactNode }) {
  function submit(event: FormEvent) {
    event.preventDefault()
    onSubmit()
  }
  return <Fields onSubmit={submit}>{children}</Fields>
}

/**
 * Makes no box: the children follow the parent's layout.
 */
const Fields = styled('form')({ display: 'contents' })
