using DefProto;
using GameType = DefProto.HouseGame.Types.Type;

namespace Server;

/// <summary>Two look for things in one picture, against the clock.</summary>
public sealed class Seek(ParkServer server) : MiniGame<SeekRoom>(server, GameType.FindSomething, seats: 2)
{
    private static readonly Refusal NoneLeft = new("OBE-704", "find something not enough magnifier");
    private static readonly Refusal CoolingDown = new("OBE-709", "find something magnifier in cd");

    /// <summary>The lobby shows which level comes next.</summary>
    public override void Describe(Lobby lobby, HouseGame game) =>
        game.FindsomethingParam = new HouseGame.Types.FindSomethingParam { LevelId = lobby.Level };

    /// <summary>Nobody waits for the picture until a line is given up.</summary>
    internal override void OnSilent(Player player)
    {
        if (player.Scene is { } scene) Find(scene)?.FreeSlide(player);
    }

    [Route("room.findsomething.click")]
    public SCFindSomethingClick Click(Player player, Scene scene, CSFindSomethingClick request) =>
        new() { Ok = Find(scene)?.Pick(player, request.ItemUuid) == true };

    [Route("room.findsomething.magnifier")]
    public Answer<SCFindSomethingMagnifier> Magnify(Player player, Scene scene, CSFindSomethingMagnifier request)
    {
        if (Find(scene) is not { } room || !room.CanSearch(player)) return NotNow;
        if (room.Magnifiers < 1) return NoneLeft;
        return room.Magnify() is { } item ? new SCFindSomethingMagnifier { ItemUuid = item } : CoolingDown;
    }

    [Route("room.findsomething.slideBegin")]
    public SCFindSomethingSlideBegin BeginSlide(Player player, Scene scene, CSFindSomethingSlideBegin request)
    {
        Find(scene)?.TakeSlide(player);
        return new SCFindSomethingSlideBegin();
    }

    [Route("room.findsomething.slideUpdate")]
    public SCFindSomethingSlideUpdate Slide(Player player, Scene scene, CSFindSomethingSlideUpdate request)
    {
        Find(scene)?.Slide(player, request.X);
        return new SCFindSomethingSlideUpdate { X = request.X };
    }

    [Route("room.findsomething.slideEnd")]
    public SCFindSomethingSlideEnd EndSlide(Player player, Scene scene, CSFindSomethingSlideEnd request)
    {
        Find(scene)?.FreeSlide(player);
        return new SCFindSomethingSlideEnd();
    }

    [Route("room.findsomething.giftEnd")]
    public SCFindSomethingGiftEnd EndGift(Player player, Scene scene, CSFindSomethingGiftEnd request)
    {
        Find(scene)?.EndGift(player);
        return new SCFindSomethingGiftEnd();
    }

    [Route("room.findsomething.next")]
    public SCFindSomethingNext GoOn(Player player, Scene scene, CSFindSomethingNext request)
    {
        Find(scene)?.Vote(player, request.Agree);
        return new SCFindSomethingNext();
    }

    [Route("room.findsomething.exit")]
    public SCFindSomethingExit Exit(Player player, Scene scene, CSFindSomethingExit request)
    {
        Server.Get<Scenes>().Leave(player);
        return new SCFindSomethingExit();
    }
}
