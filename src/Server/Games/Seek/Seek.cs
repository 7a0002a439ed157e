/*
 * Passes requests from clients to the round being played in the player's scene. Handlers look up
 * the started SeekRoom through FindStartedRound and let it change the game state, since nothing
 * about a round is stored here. If there is no such round, clicks and magnifiers report failure,
 * while the drag, gift and vote handlers do nothing and still reply. Exit is different: it goes
 * through Scenes and needs no round.
 */
using DefProto;
using GameType = DefProto.HouseGame.Types.Type;

namespace Server;

/// <summary>The mini-game in which two players look for items in a picture before the time runs out.</summary>
public sealed class Seek(ParkServer server) : MiniGame<SeekRoom>(server, GameType.FindSomething, seats: 2)
{
    private static readonly Refusal NoneLeft = new("OBE-704", "find something not enough magnifier");
    private static readonly Refusal CoolingDown = new("OBE-709", "find something magnifier in cd");

    /// <summary>Adds the number of the next level, which clients show in the lobby.</summary>
    public override void AddDetails(Lobby lobby, HouseGame game) =>
        game.FindsomethingParam = new HouseGame.Types.FindSomethingParam { LevelId = lobby.Level };

    /// <summary>Called when a player's connection seems to be lost. Lets the other player drag the picture.</summary>
    internal override void OnSilent(Player player)
    {
        // A silent player may not be in a scene, whereas the request handlers are given one.
        if (player.Scene is { } scene) FindStartedRound(scene)?.StopDragging(player);
    }

    /// <summary>
    /// Comparing with true turns a missing round into Ok = false, the same answer as for a rejected
    /// click.
    /// </summary>
    [Route("room.findsomething.click")]
    public SCFindSomethingClick ClickItem(Player player, Scene scene, CSFindSomethingClick request) =>
        new() { Ok = FindStartedRound(scene)?.TryClickItem(player, request.ItemUuid) == true };

    [Route("room.findsomething.magnifier")]
    public Answer<SCFindSomethingMagnifier> UseMagnifier(Player player, Scene scene, CSFindSomethingMagnifier request)
    {
        if (FindStartedRound(scene) is not { } room || !room.CanSearch(player)) return NotNow;
        // The count is checked before UseMagnifier, so a player with 0 magnifiers gets NoneLeft
        // even during a cooldown.
        if (room.Magnifiers < 1) return NoneLeft;
        // With at least one magnifier left, null from the room is reported as a cooldown.
        // Otherwise the client gets the uuid of an item.
        return room.UseMagnifier() is { } item ? new SCFindSomethingMagnifier { ItemUuid = item } : CoolingDown;
    }

    [Route("room.findsomething.slideBegin")]
    public SCFindSomethingSlideBegin StartDragging(Player player, Scene scene, CSFindSomethingSlideBegin request)
    {
        FindStartedRound(scene)?.StartDragging(player);
        return new SCFindSomethingSlideBegin();
    }

    [Route("room.findsomething.slideUpdate")]
    public SCFindSomethingSlideUpdate DragPicture(Player player, Scene scene, CSFindSomethingSlideUpdate request)
    {
        FindStartedRound(scene)?.DragPicture(player, request.X);
        // The reply repeats the requested X, whether or not a round took the movement.
        return new SCFindSomethingSlideUpdate { X = request.X };
    }

    [Route("room.findsomething.slideEnd")]
    public SCFindSomethingSlideEnd StopDragging(Player player, Scene scene, CSFindSomethingSlideEnd request)
    {
        FindStartedRound(scene)?.StopDragging(player);
        return new SCFindSomethingSlideEnd();
    }

    [Route("room.findsomething.giftEnd")]
    public SCFindSomethingGiftEnd EndGiftChoice(Player player, Scene scene, CSFindSomethingGiftEnd request)
    {
        FindStartedRound(scene)?.EndGiftChoice(player);
        return new SCFindSomethingGiftEnd();
    }

    [Route("room.findsomething.next")]
    public SCFindSomethingNext VoteOnRematch(Player player, Scene scene, CSFindSomethingNext request)
    {
        // The vote's result isn't passed on, so the reply is the same if the room doesn't count
        // the vote.
        FindStartedRound(scene)?.TryVoteOnRematch(player, request.Agree);
        return new SCFindSomethingNext();
    }

    [Route("room.findsomething.exit")]
    public SCFindSomethingExit Exit(Player player, Scene scene, CSFindSomethingExit request)
    {
        Server.Get<Scenes>().Leave(player);
        return new SCFindSomethingExit();
    }
}
