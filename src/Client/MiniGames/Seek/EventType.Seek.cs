/*
 * Holds the keys under which EventDispatcher connects the search game's server messages with their
 * listeners, so each text must differ from the others.
 */
namespace Client;

/// <summary>Event names for the item search mini-game.</summary>
public static partial class EventType
{
    public const string FindSomethingNextPush = "find_something_next_push";
    public const string FindSomethingInfoPush = "find_something_info_push";
    public const string FindSomethingInfoUpdate = "find_something_info_update";
    public const string FindSomethingInfoInit = "find_something_info_init";
    public const string FindSomethingFlushPush = "find_something_flush_push";
    /// <summary>
    /// The text says "slider" where the constant says "Slide", so refer to the constant and don't
    /// retype the text.
    /// </summary>
    public const string FindSomethingCurrentSlidePlayer = "find_something_current_slider_player";
    public const string FindSomethingSlideUpdate = "find_something_slider_update";
    public const string FindSomethingWaitClose = "find_something_wait_close";
    /// <summary>
    /// GameService dispatches this one without a message, so listeners take no argument.
    /// </summary>
    public const string FindSomethingGiftEndPush = "find_something_gift_end_push";
}
