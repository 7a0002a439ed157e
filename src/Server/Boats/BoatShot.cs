using EWeapon = DefProto.BoatDef.Types.EWeapon;

namespace Server;

/// <summary>A shot in the sea battle whose hits haven't been reported yet.</summary>
/// <param name="Reporter">The player whose client reports the hits.</param>
/// <param name="AttackerBoatId">Id of the boat that fired the shot or laid the mine.</param>
/// <param name="Position">Where the shot lands. It is zero for flames, because they have no target.</param>
/// <param name="Deadline">When the server stops waiting for the report, in milliseconds.</param>
internal sealed record BoatShot(Player Reporter, EWeapon Weapon, int AttackerBoatId, System.Numerics.Vector2 Position, long Deadline);
