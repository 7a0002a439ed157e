using DefProto;
using Bullet = DefProto.TankBattle.Types.Bullet;
using FaceTo = DefProto.TankBattle.Types.FaceTo;
using Kind = DefProto.TankBattle.Types.MapItemType;
using MapItem = DefProto.TankBattle.Types.MapItem;
using Result = DefProto.TankBattle.Types.Result;
using Side = DefProto.TankBattle.Types.PlayerType;
using Tank = DefProto.TankBattle.Types.Tank;

namespace Server;

/// <summary>What flies, and what it strikes.</summary>
public sealed partial class TankRoom
{
    private const float MuzzleReach = 0.4f;
    private const float FlightStep = 0.1f;
    private const float TankHalf = 0.45f;
    private const float BulletHalf = 0.2f;

    private readonly Dictionary<long, Bullet> bullets = [];

    internal bool Fire(Player player, Bullet wanted) =>
        CanAct
            && tanks.TryGetValue(wanted.OwnTankId, out var tank)
            && Controls(player, tank.PlayerType)
            && Fire(tank, wanted.FaceTo, IsNearField(wanted.Position) ? wanted.Position : tank.Position);

    /// <summary>Takes over how far a client's bullets have flown.</summary>
    internal void Fly(Player player, IEnumerable<Bullet> moved)
    {
        foreach (var to in moved)
            if (bullets.TryGetValue(to.Id, out var bullet) && Controls(player, bullet.PlayerType) && IsNearField(to.Position))
                bullet.Position = to.Position;
    }

    /// <summary>The client that moves a bullet saw it strike something.</summary>
    internal bool Hit(Player player, CSTankBattleHit hit)
    {
        if (!CanAct || !bullets.TryGetValue(hit.BulletId, out var bullet) || !Controls(player, bullet.PlayerType)) return false;
        bullets.Remove(bullet.Id);
        Push("room.tankbattle.hit_push", new SCTankBattleHitPush
        {
            BulletId = hit.BulletId,
            TargetTankId = hit.TargetTankId,
            TargetBulletId = hit.TargetBulletId,
            TargetMapItems = { hit.TargetMapItems },
            HitPosition = hit.HitPosition,
        }, except: player);
        if (bullets.TryGetValue(hit.TargetBulletId, out var other)) Remove(other, other.Position);
        if (tanks.TryGetValue(hit.TargetTankId, out var tank)) Strike(tank, bullet);
        Strike(hit.TargetMapItems.Select(target => (map.Find(target.TargetMapItemId), target.TargetMapItemBlockMark)), bullet);
        return true;
    }

    private static (float X, float Y) Way(FaceTo face) => face switch
    {
        FaceTo.Ftdown => (0, -1),
        FaceTo.Ftleft => (-1, 0),
        FaceTo.Ftright => (1, 0),
        _ => (0, 1),
    };

    private bool Fire(Tank tank, FaceTo face, Vector2 from)
    {
        if (bullets.Values.Count(bullet => bullet.OwnTankId == tank.Id) >= tank.BulletLimit) return false;
        var row = FindKind(tank.TankType, tank.Level);
        var bullet = new Bullet
        {
            Id = ++lastId,
            OwnTankId = tank.Id,
            Speed = row.BulletSpeed,
            Power = row.BulletPower,
            FaceTo = face,
            Position = from.Clone(),
            PlayerType = tank.PlayerType,
        };
        bullets.Add(bullet.Id, bullet);
        Push("room.tankbattle.bullet_push", new SCTankBattleBulletPush { Bullets = { [bullet.Id] = bullet } });
        return true;
    }

    /// <summary>Ends a bullet for all.</summary>
    private void Remove(Bullet bullet, Vector2 at)
    {
        if (!bullets.Remove(bullet.Id)) return;
        Push("room.tankbattle.hit_push", new SCTankBattleHitPush { BulletId = bullet.Id, HitPosition = new Vector3(at.X, at.Y, 0) });
    }

    private void Strike(IEnumerable<(MapItem? Tile, int Pieces)> targets, Bullet bullet)
    {
        var changed = new SCTankBattleMapPush();
        foreach (var (tile, pieces) in targets)
        {
            if (tile is null) continue;
            // The players' own shots spare the base: it stands right beside where they begin.
            if (tile.ItemType == Kind.Bastion && IsRunning && bullet.PlayerType == Side.Penemy) tile.ItemType = Kind.DestroyBastion;
            else if (!TankMap.Break(tile, pieces, bullet.Power)) continue;
            changed.MapItems[tile.Uid] = tile;
        }
        if (changed.MapItems.Count == 0) return;
        Push("room.tankbattle.map_push", changed);
        if (map.Base.ItemType == Kind.DestroyBastion) Finish(Result.Rlose);
    }

    /// <summary>Lets bullets fly between the reports of their clients; those of residents fly here alone.</summary>
    private void FlyOn()
    {
        foreach (var bullet in bullets.Values.ToList())
        {
            var (x, y) = Way(bullet.FaceTo);
            var isResidents = Players.Any(player => player is Resident && numbers[player.Uid] == (int)bullet.PlayerType);
            for (var left = bullet.Speed * (float)Beat.TotalSeconds; left > 0 && bullets.ContainsKey(bullet.Id); left -= FlightStep)
            {
                var step = Math.Min(left, FlightStep);
                bullet.Position = TankMap.At(bullet.Position.X + x * step, bullet.Position.Y + y * step);
                if (isResidents) Meet(bullet);
            }
            // Nobody has told what became of it. What a client saw it strike comes late.
            if (!IsNearField(bullet.Position, isResidents ? 0 : bullet.Speed * (float)Grace.TotalSeconds)) Remove(bullet, bullet.Position);
        }
        if (bullets.Count > 0) Push("room.tankbattle.bullet_push", new SCTankBattleBulletPush { Bullets = { bullets } });
    }

    /// <summary>Looks what a resident's bullet has come upon.</summary>
    private void Meet(Bullet bullet)
    {
        var at = bullet.Position;
        bool IsAt(Vector2 place, float half) =>
            MathF.Abs(place.X - at.X) < half + BulletHalf / 2 && MathF.Abs(place.Y - at.Y) < half + BulletHalf / 2;
        if (bullets.Values.FirstOrDefault(other => other.PlayerType == Side.Penemy && IsAt(other.Position, BulletHalf)) is { } met)
        {
            Remove(met, met.Position);
            Remove(bullet, at);
        }
        else if (tanks.Values.FirstOrDefault(tank => tank.Id != bullet.OwnTankId && IsAt(tank.Position, TankHalf)) is { } tank)
        {
            Remove(bullet, at);
            Strike(tank, bullet);
        }
        else if (FindWall(bullet) is { } wall)
        {
            Remove(bullet, at);
            Strike(wall, bullet);
        }
    }

    /// <summary>The pieces of wall that a bullet breaks where it is, by tile; none where the way is free.</summary>
    private List<(MapItem? Tile, int Pieces)>? FindWall(Bullet bullet)
    {
        var isUpright = bullet.FaceTo is FaceTo.Ftup or FaceTo.Ftdown or FaceTo.Ftidle;
        var lane = (int)MathF.Round((isUpright ? bullet.Position.X : bullet.Position.Y) * 4) - 2;
        var depth = TankMap.PieceAt(isUpright ? bullet.Position.Y : bullet.Position.X);
        (int X, int Y) Place(int across, int along) => isUpright ? (across, along) : (along, across);
        bool Stops(int across) => Place(across, depth) is var (x, y) && map.StopsBullets(x, y);
        if (!Stops(lane - 1) && !Stops(lane)) return null;

        var ahead = bullet.FaceTo is FaceTo.Ftdown or FaceTo.Ftleft ? -1 : 1;
        var struck = new Dictionary<MapItem, int>(ReferenceEqualityComparer.Instance);
        for (var along = 0; along < Math.Clamp(bullet.Power, 1, 2); along++)
            for (var across = lane - 2; across < lane + 2; across++)
            {
                var (x, y) = Place(across, depth + along * ahead);
                if (map.TileAt(x, y) is { } tile) struck[tile] = struck.GetValueOrDefault(tile) | TankMap.Piece(x, y);
            }
        return [.. struck.Select(pair => ((MapItem?)pair.Key, pair.Value))];
    }
}
