/*
 * Opens the boat operator window, then sends it a boat's state as three events: a cannon, 3 HP and
 * attack state true.
 */
using EWeapon = DefProto.BoatDef.Types.EWeapon;

namespace Gallery;

public sealed class UIBoatOperatorSample : Sample
{
    public void ShowArmedBoat()
    {
        UIManager.Instance.OpenLevelWindow(UIDef.UIBoatOperator);
        EventDispatcher.Instance.DispatchEvent(EventType.SelfBoatWeaponChange, EWeapon.Cannon);
        EventDispatcher.Instance.DispatchEvent(EventType.SelfBoatHpChange, 3);
        EventDispatcher.Instance.DispatchEvent(EventType.SelfBoatAttackStateChange, true);
    }
}
