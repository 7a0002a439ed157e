/*
 * Keeps track of every bullet from the shot to the impact. AdvanceBullets moves them all, but the
 * hits are found in two ways: clients report them for the bullets they control through
 * TryApplyReportedHit, and CheckBulletHit finds them for residents' bullets. Both ways end in
 * ApplyHit, for a tank or for map tiles. The bullets dictionary decides whether a bullet still
 * exists, and a bullet must be taken out of it before its hit is applied, so that it can't hit
 * twice.
 */
using DefProto;
using Bullet = DefProto.TankBattle.Types.Bullet;
using FaceTo = DefProto.TankBattle.Types.FaceTo;
using Kind = DefProto.TankBattle.Types.MapItemType;
using MapItem = DefProto.TankBattle.Types.MapItem;
using Result = DefProto.TankBattle.Types.Result;
using Side = DefProto.TankBattle.Types.PlayerType;
using Tank = DefProto.TankBattle.Types.Tank;

namespace Server;

/// <summary>Handles the bullets in a tank battle: how they fly, and what they hit.</summary>
public sealed partial class TankRoom
{
    /// <summary>
    /// Distance in tiles from the centre of a resident's tank to the place where its bullets start.
    /// </summary>
    private const float MuzzleReach = 0.4f;
    /// <summary>
    /// Longest way in tiles that a bullet flies between two hit checks. With larger steps it could
    /// jump over a thin piece of wall.
    /// </summary>
    private const float FlightStep = 0.1f;
    private const float HalfTankSize = 0.45f;
    private const float HalfBulletSize = 0.2f;

    /// <summary>
    /// The bullets in flight by their id. Their number per tank is also what limits firing.
    /// </summary>
    private readonly Dictionary<long, Bullet> bullets = [];

    /// <summary>
    /// A start position outside the field doesn't prevent the shot; the bullet then starts at the
    /// tank's own position.
    /// </summary>
    internal bool TryFireBullet(Player player, Bullet requestedBullet) =>
        CanAct
            && tanks.TryGetValue(requestedBullet.OwnTankId, out var tank)
            && CanControl(player, tank.PlayerType)
            && TryFireBullet(
                tank, requestedBullet.FaceTo, IsNearField(requestedBullet.Position) ? requestedBullet.Position : tank.Position);

    /// <summary>Updates the positions of the bullets that a player's client controls.</summary>
    internal void MoveBullets(Player player, IEnumerable<Bullet> movedBullets)
    {
        // Each report is judged on its own, so an unknown bullet or one of another player doesn't
        // spoil the rest. AdvanceBullets continues from the reported position.
        foreach (var report in movedBullets)
            if (bullets.TryGetValue(report.Id, out var bullet) && CanControl(player, bullet.PlayerType) && IsNearField(report.Position))
                bullet.Position = report.Position;
    }

    /// <summary>Applies a hit that a client has reported for one of its bullets. Returns false if the hit doesn't count.</summary>
    internal bool TryApplyReportedHit(Player player, CSTankBattleHit hit)
    {
        if (!CanAct || !bullets.TryGetValue(hit.BulletId, out var bullet) || !CanControl(player, bullet.PlayerType)) return false;
        // Taken out before anything else happens, so a second report of the same bullet fails the
        // lookup above.
        bullets.Remove(bullet.Id);
        Push("room.tankbattle.hit_push", new SCTankBattleHitPush
        {
            BulletId = hit.BulletId,
            TargetTankId = hit.TargetTankId,
            TargetBulletId = hit.TargetBulletId,
            TargetMapItems = { hit.TargetMapItems },
            HitPosition = hit.HitPosition,
        }, except: player);
        if (bullets.TryGetValue(hit.TargetBulletId, out var other)) RemoveBullet(other, other.Position);
        if (tanks.TryGetValue(hit.TargetTankId, out var tank)) ApplyHit(tank, bullet);
        // FindTile returns null for an unknown tile id, and ApplyHit skips such entries.
        ApplyHit(hit.TargetMapItems.Select(target => (map.FindTile(target.TargetMapItemId), target.TargetMapItemBlockMark)), bullet);
        return true;
    }

    /// <summary>
    /// Rows are counted from the bottom, so up is positive. Every other value, including idle,
    /// counts as up.
    /// </summary>
    private static (float X, float Y) GetDirection(FaceTo face) => face switch
    {
        FaceTo.Ftdown => (0, -1),
        FaceTo.Ftleft => (-1, 0),
        FaceTo.Ftright => (1, 0),
        _ => (0, 1),
    };

    private bool TryFireBullet(Tank tank, FaceTo face, Vector2 startPosition)
    {
        // Only bullets still in flight count, so a tank with a limit of 1 can fire again as soon
        // as its bullet is gone.
        if (bullets.Values.Count(bullet => bullet.OwnTankId == tank.Id) >= tank.BulletLimit) return false;
        var row = FindTankRow(tank.TankType, tank.Level);
        // Speed and power come from the tank's table row and not from the request. The position is
        // cloned, because it may be the tank's own position object.
        var bullet = new Bullet
        {
            Id = ++lastId,
            OwnTankId = tank.Id,
            Speed = row.BulletSpeed,
            Power = row.BulletPower,
            FaceTo = face,
            Position = startPosition.Clone(),
            PlayerType = tank.PlayerType,
        };
        bullets.Add(bullet.Id, bullet);
        Push("room.tankbattle.bullet_push", new SCTankBattleBulletPush { Bullets = { [bullet.Id] = bullet } });
        return true;
    }

    /// <summary>Removes a bullet and tells all clients.</summary>
    private void RemoveBullet(Bullet bullet, Vector2 position)
    {
        // A bullet that is already gone is not announced again.
        if (!bullets.Remove(bullet.Id)) return;
        Push("room.tankbattle.hit_push",
            new SCTankBattleHitPush { BulletId = bullet.Id, HitPosition = new Vector3(position.X, position.Y, 0) });
    }

    private void ApplyHit(IEnumerable<(MapItem? Tile, int Pieces)> targets, Bullet bullet)
    {
        // Collects the tiles that really changed, so that clients get a single push, or none if
        // the bullet had no effect.
        var changed = new SCTankBattleMapPush();
        foreach (var (tile, pieces) in targets)
        {
            if (tile is null) continue;
            // The players' own bullets don't destroy the base, because their tanks start right next to it.
            if (tile.ItemType == Kind.Bastion && IsRunning && bullet.PlayerType == Side.Penemy) tile.ItemType = Kind.DestroyBastion;
            else if (!TankMap.TryBreakPieces(tile, pieces, bullet.Power)) continue;
            changed.MapItems[tile.Uid] = tile;
        }
        if (changed.MapItems.Count == 0) return;
        Push("room.tankbattle.map_push", changed);
        // Checked after the map push, so clients learn of the destroyed base before the level
        // ends.
        if (map.Base.ItemType == Kind.DestroyBastion) EndLevel(Result.Rlose);
    }

    /// <summary>Moves all bullets by one time step, and removes those that have left the field.</summary>
    private void AdvanceBullets()
    {
        // Iterates over a copy, because hits remove bullets on the way. A bullet that an earlier
        // one has removed stays in the copy, but the check in the loop below keeps it from moving.
        foreach (var bullet in bullets.Values.ToList())
        {
            var (x, y) = GetDirection(bullet.FaceTo);
            var isFromResident = Players.Any(player => player is Resident && playerNumbers[player.Uid] == (int)bullet.PlayerType);
            // Flies in short steps and stops as soon as the bullet is gone. A distance of 0.25
            // tiles becomes steps of 0.1, 0.1 and 0.05.
            for (var left = bullet.Speed * (float)UpdateInterval.TotalSeconds; left > 0
                && bullets.ContainsKey(bullet.Id); left -= FlightStep)
            {
                var step = Math.Min(left, FlightStep);
                bullet.Position = TankMap.CreateVector(bullet.Position.X + x * step, bullet.Position.Y + y * step);
                if (isFromResident) CheckBulletHit(bullet);
            }
            // Keep bullets longer if a client controls them, because reports of their hits may arrive late.
            if (!IsNearField(bullet.Position, isFromResident ? 0 : bullet.Speed * (float)LateHitTime.TotalSeconds))
                RemoveBullet(bullet, bullet.Position);
        }
        if (bullets.Count > 0) Push("room.tankbattle.bullet_push", new SCTankBattleBulletPush { Bullets = { bullets } });
    }

    /// <summary>Checks whether a resident's bullet has hit something.</summary>
    private void CheckBulletHit(Bullet bullet)
    {
        var at = bullet.Position;
        // Compares both axes separately. A tank is hit within 0.45 + 0.1 = 0.55 tiles of its
        // centre, another bullet within 0.2 + 0.1 = 0.3.
        bool IsAt(Vector2 place, float half) =>
            MathF.Abs(place.X - at.X) < half + HalfBulletSize / 2 && MathF.Abs(place.Y - at.Y) < half + HalfBulletSize / 2;
        // Only the first match counts: enemy bullets come before tanks, and tanks before walls.
        // Bullets of the teammate fly through each other.
        if (bullets.Values.FirstOrDefault(other => other.PlayerType == Side.Penemy && IsAt(other.Position, HalfBulletSize)) is { } met)
        {
            RemoveBullet(met, met.Position);
            RemoveBullet(bullet, at);
        }
        else if (tanks.Values.FirstOrDefault(tank => tank.Id != bullet.OwnTankId && IsAt(tank.Position, HalfTankSize)) is { } tank)
        {
            RemoveBullet(bullet, at);
            ApplyHit(tank, bullet);
        }
        else if (FindHitWallPieces(bullet) is { } wall)
        {
            RemoveBullet(bullet, at);
            ApplyHit(wall, bullet);
        }
    }

    /// <summary>Returns the pieces of wall that a bullet breaks at its current position, or null if it hits no wall.</summary>
    private List<(MapItem? Tile, int Pieces)>? FindHitWallPieces(Bullet bullet)
    {
        var isUpright = bullet.FaceTo is FaceTo.Ftup or FaceTo.Ftdown or FaceTo.Ftidle;
        // The line between two pieces that is nearest to the bullet's centre, given as the index
        // of the piece after it. For a bullet flying up at X = 7 this is 28 - 2 = 26, so its
        // centre runs between pieces 25 and 26.
        var lane = (int)MathF.Round((isUpright ? bullet.Position.X : bullet.Position.Y) * 4) - 2;
        var depth = TankMap.ToPieceIndex(isUpright ? bullet.Position.Y : bullet.Position.X);
        (int X, int Y) Place(int across, int along) => isUpright ? (across, along) : (along, across);
        bool Stops(int across) => Place(across, depth) is var (x, y) && map.StopsBullets(x, y);
        // Only the two middle pieces stop a bullet, although four are broken. It can therefore
        // pass a wall that it merely grazes.
        if (!Stops(lane - 1) && !Stops(lane)) return null;

        var ahead = bullet.FaceTo is FaceTo.Ftdown or FaceTo.Ftleft ? -1 : 1;
        // Tiles are told apart by reference, because protobuf messages otherwise compare and hash
        // by their content.
        var struck = new Dictionary<MapItem, int>(ReferenceEqualityComparer.Instance);
        // Breaks a strip four pieces wide, and two deep from a power of 2. Flying up at X = 7 and
        // Y = 3.6, the strip covers columns 24 to 27 from row 12, which gives the mask 0xF000 for
        // power 1 and 0xFF00 for power 2.
        for (var along = 0; along < Math.Clamp(bullet.Power, 1, 2); along++)
            for (var across = lane - 2; across < lane + 2; across++)
            {
                var (x, y) = Place(across, depth + along * ahead);
                if (map.GetTileAt(x, y) is { } tile) struck[tile] = struck.GetValueOrDefault(tile) | TankMap.GetPieceBit(x, y);
            }
        // Beyond the edge of the field there are no tiles, so the list may be empty. It still
        // isn't null, and the bullet ends there.
        return [.. struck.Select(pair => ((MapItem?)pair.Key, pair.Value))];
    }
}
