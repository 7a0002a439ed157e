using EWeapon = DefProto.BoatDef.Types.EWeapon;

namespace Server;

/// <summary>A shot of which the hits are still to be told.</summary>
/// <param name="By">Whose client tells them.</param>
/// <param name="FromBoat">Whose shot it is; somebody else may have run over a mine.</param>
/// <param name="Place">Where it strikes, as the client tells it; nowhere for what leaves no barrel.</param>
/// <param name="Until">Nobody waits longer.</param>
internal sealed record BoatShot(Player By, EWeapon Weapon, int FromBoat, System.Numerics.Vector2 Place, long Until);
