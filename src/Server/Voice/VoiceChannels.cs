using DefProto;

namespace Server;

/// <summary>Who talks with whom in a scene: whoever walks up to somebody shares a channel with them.</summary>
public sealed partial class VoiceChannels : Feature
{
    /// <summary>Residents go along with whom they talk to, unless they are left behind so far.</summary>
    private const float Farthest = 30;

    /// <summary>So far apart two can still ask each other into a talk: across a duel.</summary>
    private const float Widest = 15;

    private const float ArmLength = 1.5f;
    private const float AtSide = 0.4f;
    private const float PierHeight = -14;

    /// <summary>From so far behind them players look at what is before them.</summary>
    private const float Eyes = 6;

    /// <summary>Residents join a talk until there are so many: enough for two pairs.</summary>
    private const int MostTogether = 4;

    private const float Near = 2.5f;

    /// <summary>They think about it for so many steps.</summary>
    private const int Shyness = 12;

    /// <summary>Residents turn to a friend who stands further aside than so many degrees.</summary>
    private const float WideLook = 30;

    private const float FastestWalk = 4.5f;
    private static readonly TimeSpan StepTime = TimeSpan.FromSeconds(0.4);

    private readonly Dictionary<string, VoiceChannel> channels = [];
    private long lastNumber;

    public VoiceChannels(ParkServer server) : base(server) => server.Clock.Every(StepTime, () =>
    {
        BringTogether();
        foreach (var channel in channels.Values) GoAlong(channel);
        WalkAlong();
    });

    [Route("room.voice.join")]
    public SCSceneVoiceJoin Join(Player player, Scene scene, CSSceneVoiceJoin request)
    {
        var other = request.PlayerUid != 0 ? scene.Find(request.PlayerUid) : null;
        var resident = other as Resident;
        if (resident is not null && FindGuestNear(player) is { } guest) other = guest;
        var channel = other is not null ? Of(other) : channels.GetValueOrDefault(request.ChannelUid);
        if (channel is not null ? channel.Scene != scene : other is null
            || other == player
            || (other is Resident && Server.Get<Contests>().IsBound(other)))
            return new SCSceneVoiceJoin { Code = SCSceneVoiceJoin.Types.Code.Invalid };
        if (!IsInReach(player, other, channel)) return new SCSceneVoiceJoin { Code = SCSceneVoiceJoin.Types.Code.Invalid };
        if (channel?.Members.Contains(player) == true)
            return new SCSceneVoiceJoin { Code = SCSceneVoiceJoin.Types.Code.HasBeenIn, Channel = channel.Describe() };
        var blocked = Server.Get<Company>().BlockedWith(player);
        if (channel?.Members.Exists(member => blocked.Contains(member.Uid)) ?? blocked.Contains(other!.Uid))
            return new SCSceneVoiceJoin { Code = SCSceneVoiceJoin.Types.Code.Invalid };

        Leave(player);
        if (channel is null)
        {
            channel = new VoiceChannel(Guid.NewGuid().ToString("N"), ++lastNumber, scene, (player.Position + other!.Position) / 2);
            channels.Add(channel.Uid, channel);
            Call(channel, other);
        }
        if (resident is not null && resident != other) Call(channel, resident);
        Add(channel, player);
        return new SCSceneVoiceJoin { Channel = channel.Describe() };
    }

    [Route("room.voice.exit")]
    public SCSceneVoiceExit Exit(Player player, CSSceneVoiceExit request)
    {
        var channel = Of(player);
        // Nobody has chosen to go who is called to another talk.
        if (channel is not null && FindTalkBeside(channel, player) is null) channel.Left.Add(player);
        Leave(player);
        return new SCSceneVoiceExit { ChannelUid = channel?.Uid ?? "" };
    }

    public override void OnLeaving(Scene scene, Player player) => Leave(player);

    public override void Describe(Scene scene, SCRoomSceneJoin join) =>
        join.Channels.Add(channels.Values.Where(channel => channel.Scene == scene).Select(channel => channel.Describe()));

    internal override bool MayHear(Player player, string room) => channels.GetValueOrDefault(room)?.Members.Contains(player) == true;

    internal bool IsTalking(Player player) => Of(player) is not null;

    /// <summary>Whether two talk with each other.</summary>
    internal bool AreTogether(Player one, Player other) => Of(one) is { } channel && channel == Of(other);

    private static bool IsInReach(Player player, Player? other, VoiceChannel? channel) =>
        (other is not null && Distance(player, other) < Widest)
        || (channel is not null && (Vector3.Distance(player.Position, channel.Place) < Widest || channel.Members.Exists(member => Distance(player, member) < Widest)));

    private VoiceChannel? Of(Player player) => channels.Values.FirstOrDefault(channel => channel.Members.Contains(player));

    /// <summary>Asks somebody into the talk. A player's client comes by itself, a resident after a moment.</summary>
    private void Call(VoiceChannel channel, Player other)
    {
        other.Push("room.voice.join_push", new SCSceneVoiceJoin { Channel = channel.Describe() });
        if (other is not Resident resident) return;
        Server.Clock.After(TimeSpan.FromSeconds(1), () =>
        {
            if (channel.Members.Count == 0 || resident.Scene != channel.Scene || Of(resident) is not null) return;
            Add(channel, resident);
        });
    }

    private void Add(VoiceChannel channel, Player player)
    {
        channel.Members.Add(player);
        channel.Left.Remove(player);
        Tell(channel, player);
    }

    /// <summary>A resident who goes off with some leaves the talk with others.</summary>
    internal void GoOff(Resident resident, IReadOnlyList<Player> company)
    {
        if (Of(resident)?.Members.Exists(member => member is not Resident && !company.Contains(member)) == true) Leave(resident);
    }

    private void Leave(Player player)
    {
        if (Of(player) is not { } channel) return;
        channel.Members.Remove(player);
        Server.Get<VoiceRooms>().Remove(player, channel.Uid);
        // Alone, nobody talks.
        if (channel.Members is [var last])
        {
            channel.Members.Clear();
            last.Push("room.voice.exit_push", new SCSceneVoiceExit { ChannelUid = channel.Uid });
        }
        if (channel.Members.Count == 0) channels.Remove(channel.Uid);
        Tell(channel, player);
    }

    /// <summary>Tells the members who they are now, and the scene where people talk.</summary>
    private static void Tell(VoiceChannel channel, Player except)
    {
        var now = channel.Describe();
        foreach (var member in channel.Members)
            if (member != except) member.Push("room.voice.update", new SCSceneVoiceUpdate { Channel = now });
        PushToScene(channel);
    }

    private static void PushToScene(VoiceChannel channel) =>
        channel.Scene.Push(
            "room.scene.update",
            new SCSceneUpdate { Frame = new SceneFrame { Channels = { channel.Describe() } }, StageState = channel.Scene.StageState });

    private void WalkAlong()
    {
        foreach (var channel in channels.Values.ToArray())
        {
            Welcome(channel);
            foreach (var resident in channel.Members.OfType<Resident>().Where(resident => resident is { IsBusy: false, Errand: null }).ToArray())
                WalkAlong(channel, resident);
        }
    }

    /// <summary>A player who stops beside somebody while they talk already draws them in.</summary>
    private void Welcome(VoiceChannel channel)
    {
        if (channel.Members.Count >= MostTogether || Server.Random.Next(Shyness) > 0) return;
        if (channel.Members.Find(member => member is not Resident) is not { Transform.Speed: 0 } friend) return;
        var neighbour = channel.Scene.Players.OfType<Resident>()
            .FirstOrDefault(
                resident =>
                    resident is { IsBusy: false, Errand: null }
                        && Distance(resident, friend) < Near
                        && !IsTalking(resident)
                        && !Server.Get<Contests>().IsBound(resident));
        if (neighbour is not null) Add(channel, neighbour);
    }

    private void WalkAlong(VoiceChannel channel, Resident resident)
    {
        // They stay with those who are together: at the side of who walks off, they would keep them in the talk.
        var friends = channel.Members.FindAll(IsGuest);
        var friend = friends.MinBy(
            friend => (!friends.Exists(other => other != friend && Distance(friend, other) < Farewell), Distance(friend, resident)));
        if (friend is null || Distance(friend, resident) > Farthest || Server.Get<Contests>().IsBound(resident))
        {
            Leave(resident);
            return;
        }
        // Nobody walks away in the middle of a word.
        resident.Until = Server.Clock.Now + TimeSpan.FromSeconds(3);
        // Side by side, not in front of the friend's eyes; and two who fight need their room.
        var place = friends.Exists(Server.Get<Duels>().Holds) ? resident.Goal ?? resident.Position : Beside(friend, resident, channel);
        var way = place - resident.Position;
        var distance = way.Length();
        // Whoever walks there goes all the way, or they would stop behind the friend's back, before the camera.
        var isSettled = resident.Goal is null && !IsInWay(resident.Position, channel);
        if (distance < (isSettled ? ArmLength : AtSide) || Math.Abs(way.Y) > distance / 2 || JumpCourse.Bears(friend.Position))
        {
            resident.Goal = null;
            var yaw = Angle.YawOf(friend.Position - resident.Position);
            if (resident.Transform.Speed == 0 && Math.Abs(MathF.IEEERemainder(resident.Transform.Rotation - yaw, 360)) < WideLook) return;
            resident.Transform = new PlayerTransform { Position = resident.Transform.Position, Rotation = yaw };
            channel.Scene.Move(resident);
            return;
        }
        resident.Goal = place;
        resident.Speed = Math.Clamp(distance * 2, ArmLength, FastestWalk);
    }

    /// <summary>
    /// The nearest place at a friend's side, a little behind, that nobody has taken who talks along, and rather one where no player
    /// stands or looks: the way ahead stays free.
    /// </summary>
    private static Vector3 Beside(Player friend, Resident resident, VoiceChannel channel)
    {
        var (sin, cos) = MathF.SinCos(friend.Transform.Rotation * Angle.ToRadians);
        var (back, aside) = (new Vector3(-sin, 0, -cos), new Vector3(cos, 0, -sin));
        // On the long way down to the boats they go in a row, or they would walk on air.
        Vector3[] places = friend.Position.Y is < -0.1f and > PierHeight
            ? [back, back * 2, back * 3, back * 4]
            : [aside + back / 2, back / 2 - aside, aside * 2 + back, back - aside * 2];
        var ground = friend.Position with { Y = friend.GroundHeight };
        var free = places.Select(place => Stairs.KeepOn(SeaBattle.KeepDry(ground + place * ArmLength))).ToList();
        foreach (var other in channel.Members.OfType<Resident>().TakeWhile(other => other != resident))
            free.Remove(free.MinBy(place => Vector3.Distance(place, other.Position)));
        return free.Count > 0
            ? free.MinBy(place => (IsInWay(place, channel), Vector3.Distance(place, resident.Position)))
            : resident.Position;
    }

    /// <summary>Whether somebody there would stand in another, or behind a player's back, before the camera.</summary>
    private static bool IsInWay(Vector3 place, VoiceChannel channel) => channel.Scene.Players.Any(player =>
    {
        var way = place - player.Position;
        // Those who talk along have places of their own.
        if (player is Resident other) return other.Goal is null && way.Length() < Residents.Room && !channel.Members.Contains(other);
        var (sin, cos) = MathF.SinCos(player.Transform.Rotation * Angle.ToRadians);
        var (aside, ahead) = (way.X * cos - way.Z * sin, way.X * sin + way.Z * cos);
        return Math.Abs(aside) < Residents.Room && ahead is < Residents.Room and > -Eyes;
    });

    private static float Distance(Player one, Player other) => Vector3.Distance(one.Position, other.Position);
}
