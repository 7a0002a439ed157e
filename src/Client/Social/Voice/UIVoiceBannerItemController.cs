namespace Client;

/// <summary>One of the two in the dog's home.</summary>
public sealed class UIVoiceBannerItemController : SpeakingHead;
