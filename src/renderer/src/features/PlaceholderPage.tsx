import Typography from '@mui/material/Typography'

/** Stands where a page is still to come. */
export function PlaceholderPage({ title }: { title: string }) {
  return (
    <Typography component="h1" variant="h5" sx={{ p: 3 }}>
      {title}
    </Typography>
  )
}
