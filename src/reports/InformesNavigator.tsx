import { createNativeStackNavigator } from '@react-navigation/native-stack'
import { InformesScreen } from './InformesScreen'
import { ReabastecimientoScreen } from './reabastecimiento/ReabastecimientoScreen'

const Informes = createNativeStackNavigator()

/** The menu of reports and the reports. The menu offers a report as soon as it is listed here. */
export function InformesNavigator() {
  return (
    <Informes.Navigator screenOptions={{ headerShown: false }}>
      <Informes.Screen name="InformesMain" component={InformesScreen} />
      <Informes.Screen name="Reabastecimiento" component={ReabastecimientoScreen} />
    </Informes.Navigator>
  )
}
