import type { ReactNode, Ref } from 'react'
import { StyleSheet, View } from 'react-native'
import {
  bold,
  Divider,
  Icon,
  type IconName,
  Picture,
  PrintedPaper,
  radius,
  space,
  Text,
  useTheme,
} from '../../ui'

interface TicketPaperProps {
  /** The view of which the picture is taken. */
  ref: Ref<View>
  /** Narrower where there is less room. */
  width: number
  children: ReactNode
}

/** The paper that a customer gets as a picture. It looks the same on every screen. */
export const TicketPaper = (paper: TicketPaperProps) => (
  <PrintedPaper>
    <Paper {...paper} />
  </PrintedPaper>
)

function Paper({ ref, width, children }: TicketPaperProps) {
  const { colors } = useTheme()
  return (
    // Without `collapsable={false}` Android may leave out this view, and no picture of it can be taken.
    <View
      ref={ref}
      collapsable={false}
      style={[styles.ticket, { width, backgroundColor: colors.white, borderColor: colors.border }]}
    >
      {children}
    </View>
  )
}

interface LetterheadProps {
  logo?: string | null
  /** Stands in for a missing logo. */
  icon: IconName
  nombre: string
  direccion?: string | null
  /** More centred lines below the address. */
  children: ReactNode
}

export const Letterhead = ({ logo, icon, nombre, direccion, children }: LetterheadProps) => (
  <View style={styles.middle}>
    <Picture uri={logo} style={styles.logo}>
      <Icon name={icon} size={48} color="primary" />
    </Picture>
    <Text variant="headlineSmall" style={styles.centered}>
      {nombre}
    </Text>
    {!!direccion && (
      <Text variant="bodySmall" color="textSecondary" style={styles.centered}>
        {direccion}
      </Text>
    )}
    {children}
  </View>
)

/** A part of the ticket with a line above it. */
export const TicketPart = ({ title, children }: { title?: string; children: ReactNode }) => (
  <>
    <Divider />
    <View style={styles.part}>
      {title && (
        <Text variant="labelMedium" style={bold}>
          {title}
        </Text>
      )}
      {children}
    </View>
  </>
)

const styles = StyleSheet.create({
  ticket: {
    maxWidth: '100%',
    gap: space.m,
    padding: space.l,
    borderWidth: 1,
    borderRadius: radius.field,
  },
  middle: { alignItems: 'center', gap: space.xs },
  logo: { width: 90, height: 90, resizeMode: 'contain' },
  part: { gap: space.s },
  centered: { textAlign: 'center' },
})
