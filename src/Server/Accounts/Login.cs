namespace Server;

/// <summary>What opens an account.</summary>
public readonly record struct Login(string Name, string Secret);
