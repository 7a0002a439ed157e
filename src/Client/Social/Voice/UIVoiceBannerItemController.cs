namespace Client;

/// <summary>One of the two partners in the dog's home, with their portrait and microphone.</summary>
public sealed class UIVoiceBannerItemController : SpeakingHead;
